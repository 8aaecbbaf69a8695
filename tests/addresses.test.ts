// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { addressOf } from '../src/chat/addresses'
import { frameRights, addressKind } from '../src/shell/addresses'

const ownOrigin = location.origin

// Kind and login are checked separately: `/kolt_rest/s/a1` is a page but gets no login. The
// `undefined` rows include spellings with encoded characters, dot segments, backslashes or
// capitals. With port 81 the address belongs to a different origin, so keeping that origin doesn't
// give the frame this one's login.
test.each<[string, ReturnType<typeof addressKind>, boolean]>([
  ['/kolt_rest/space/f1?action=view', 'file', false],
  ['/kolt_rest/market/file/f1', 'file', false],
  ['/kolt_web/player?videoUrl=https://a.test/kolt_rest/space/f1', 'page', true],
  ['/kolt_rest/s/a1', 'page', false],
  ['/#/pages/meeting', 'page', false],
  ['https://a.test/kolt_rest/invalid', 'outside', true],
  ['/kolt_rest/invalid', undefined, false],
  ['/kolt_rest/%73pace/f1', undefined, false],
  ['/kolt_rest/space/../invalid', undefined, false],
  ['/kolt_web/..%2fkolt_rest/invalid', undefined, false],
  ['/kolt_web/..;/kolt_rest/invalid', undefined, false],
  [`${ownOrigin.toUpperCase()}\\kolt_rest\\invalid`, undefined, false],
  [`${ownOrigin.replace(/:\d+$/, '')}:81/kolt_rest/invalid`, undefined, true],
])('addressKind classifies the address %s as "%s", and a frame with this address may keep its origin: %s', (address, kind, hasLogin) => {
  expect([addressKind(address), frameRights(address).sandbox.includes('allow-same-origin')]).toEqual([kind, hasLogin])
})

// A path without the prefix gets own origin and `/kolt_rest`, and a refused address becomes an
// empty string, not an error.
test.each([
  ['/space/f1', `${ownOrigin}/kolt_rest/space/f1`],
  [`${ownOrigin.toUpperCase()}/kolt_rest/space/f1`, `${ownOrigin}/kolt_rest/space/f1`],
  [`${ownOrigin}/kolt_rest/invalid`, ''],
  ['/space/../invalid', ''],
  ['https://files.test/1.png', 'https://files.test/1.png'],
  ['http://files.test/1.png', ''],
  ['javascript:alert(1)', ''],
  [undefined, ''],
])('for a chat message with the file address "%s", the app loads the address "%s"', (url, address) => expect(addressOf(url)).toBe(address))

test('in the native app, a frame that shows a file from the server has no access to the login', async () => {
  vi.stubGlobal('server', 'https://platform.test')
  // The module was already loaded by the import at the top. Only a fresh import evaluates it with
  // `server` set.
  vi.resetModules()
  const phone = await import('../src/shell/addresses')
  expect(phone.addressKind('/kolt_rest/space/f1')).toBe('file')
  // The platform now counts as the own server: an unknown path there is `undefined`, while the
  // same path on another host is `outside` in the table above.
  expect(phone.addressKind('https://platform.test/kolt_rest/invalid')).toBe(undefined)
  const hasLogin = (path: string) => phone.frameRights(`https://platform.test${path}`).sandbox.includes('allow-same-origin')
  expect([hasLogin('/kolt_rest/space/f1'), hasLogin('/kolt_web/player')]).toEqual([false, true])
})
