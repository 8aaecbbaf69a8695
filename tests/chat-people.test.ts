/*
 * Runs helpers of the chat pages on plain values: names and the address book, image and file
 * display, the recording hint, and link detection in text. The tests mount no component and share
 * no state, so they can run in any order. Several pass copies of a person instead of the same
 * object, because the helpers must recognise people by their data.
 */
import { expect, test } from 'vitest'
import { partsOf } from '../src/components/im/links'
import { initialsOf, letterGroups, levelAbove, levelOf, searchGroups, distinguishNamesakes, toggled } from '../src/components/im/people'
import { fitImage, extensionOf, fileIconOf } from '../src/pages/im/components/ImChat/elements/file-display'
import { recordingHint } from '../src/pages/im/components/ImChat/input/recording'

test.each([
  ['Anna', 'A'],
  ['王建国', '建国'],
  ['李敏', '李敏'],
  ['Anna Li', 'Li'],
])('the avatar of "%s" without a picture shows "%s"', (name, initials) => expect(initialsOf(name)).toBe(initials))

/**
 * The phone defaults to the name, so people with different names stay distinct; namesakes need
 * explicit phones.
 */
const person = (name: string, phone = name) => ({ name, phone })

test('a search for a person lists the matches in the order of the address book', () => {
  // Case is ignored, 李敏 isn't found by its pronunciation, and a letter without matches disappears.
  const groups = letterGroups({ L: [person('李敏'), person('lisa')], W: [person('王强')], '#': [person('8号门 LI')] })
  expect(searchGroups(groups, 'Li').map(({ key, list }) => [key, ...list.map(({ name }) => name)])).toEqual([
    ['L', 'lisa'],
    ['#', '8号门 LI'],
  ])
  expect(letterGroups(undefined)).toEqual([])
})

test('two people with the same name can be selected separately', () => {
  const [one, other] = [person('李敏', '1'), person('李敏', '2')]
  // The spread copy below must still deselect the first person, so comparing object references
  // isn't enough.
  expect(toggled([one], other)).toEqual([one, other])
  expect(toggled([one, other], { ...one })).toEqual([other])
})

test('people with the same name are shown with their most specific departments', () => {
  const [fitter, buyer, other, single] = [person('张伟', '1'), person('张伟', '2'), person('张伟', '3'), person('李敏', '4')]
  const workshop = { name: '机加工车间', persons: { Z: [{ ...fitter }] } }
  const orgs = [
    {
      name: '澄湖',
      deps: [{ name: '生产部', deps: [workshop], persons: { Z: [{ ...fitter }] } }],
      persons: { Z: [{ ...fitter }, { ...other }] },
    },
    { name: '青禾', deps: [{ name: '贸易部', persons: { L: [single], Z: [{ ...fitter }, { ...buyer }] } }] },
  ]
  // The fitter is listed in 澄湖, 生产部, 机加工车间 and 贸易部. The deepest entry of each branch remains,
  // which gives 机加工车间、贸易部. The third person belongs directly to an enterprise and gets undefined.
  const { persons } = distinguishNamesakes({ md5: '', change: true, persons: { L: [single], Z: [fitter, buyer, other] }, orgs })
  const departments = ['机加工车间、贸易部', '贸易部', undefined]
  expect(persons!.Z!.map(({ department }) => department)).toEqual(departments)
  // The entries in the passed tree are labelled in place.
  expect(orgs[0]!.persons!.Z[0]).toHaveProperty('department', departments[0])
  expect(single).not.toHaveProperty('department')
})

test('going back from a department shows the enterprise above, with the name of the enterprise as the title', () => {
  const [unit, part] = [{ name: '澄湖精密' }, { name: '生产部' }]
  const level = levelAbove({ ...levelOf(part, '1', unit), parent: unit })
  expect(level).toMatchObject({ title: '澄湖精密', node: unit, code: '1', isOneLeval: true })
})

// The longer side becomes 155px: 200 × 155 / 400 = 77.5. A zero side gives no box.
test.each([
  [400, 200, { width: '155px', height: '77.5px' }],
  [200, 400, { width: '77.5px', height: '155px' }],
  [0, 400, undefined],
])('an image of %i × %i is shown with the size %j', (width, height, box) => expect(fitImage(width, height)).toEqual(box))

// A name without a dot counts as the extension itself. The name "constructor" must not find the
// property that plain objects inherit.
test.each([
  ['合同.PDF', 'pdf'],
  ['doc', 'word'],
  ['a.tar.gz', 'other'],
  ['a.constructor', 'other'],
])('the file "%s" has the icon %s', (name, kind) => expect(fileIconOf(extensionOf(name))).toBe(`/static/img/${kind}.svg`))

test.each([
  [-30, '正在录音', true],
  [60, '上划可取消', true],
  [101, '松开手指，取消发送', false],
])('if the finger is %i px above the button during a voice recording, the hint is: %s', (distance, title, canSend) =>
  expect(recordingHint(distance)).toEqual({ title, canSend }),
)

// The parts alternate between plain text and links, so odd indexes hold the links.
test.each([
  ['详见 https://a.cn/x?id=3&b=1。谢谢', ['https://a.cn/x?id=3&b=1']],
  ['见http://a.cn/盘点', ['http://a.cn/']],
  ['打 13800000002，或 0512-65550101', ['13800000002', '0512-65550101']],
  ['订单 202613800000002，料号 A13800000002-1', []],
  ['javascript:alert(1)', []],
])('the links and phone numbers in "%s" are %j', (text, links) => expect(partsOf(text).filter((_, i) => i % 2)).toEqual(links))
