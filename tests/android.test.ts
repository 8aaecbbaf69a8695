/*
 * Checks the preparation of the Android build without building an app. The settings are validated
 * first, as a function and through the real command, then turned into the identity of an edition's
 * app. The last test draws each listed logo and converts it to vector paths.
 */
import { spawnSync } from 'node:child_process'
import { expect, test } from 'vitest'
import { draw } from '../build/pictures.ts'
import { missingSettings, phoneConfig } from '../tools/android/config.mjs'
import { vectorPaths } from '../tools/android/look.mjs'

const SERVER = 'https://app.example.com'
const AES_KEY = '16 characters ok'

test.each([
  ['a server without encryption', { AES_KEY, SERVER: 'http://app.example.com' }, ['SERVER']],
  ['a server address with a path', { AES_KEY, SERVER: `${SERVER}/kolt_rest` }, ['SERVER']],
  ['a server without a domain name', { AES_KEY, SERVER: 'https://10.0.0.5' }, ['SERVER']],
  ['no encryption key', { SERVER }, ['AES_KEY']],
  ['an unknown edition', { SERVER, AES_KEY, EDITION: 'nobody' }, ['EDITION']],
  ['all settings', { SERVER, AES_KEY, EDITION: 'light' }, []],
])('missingSettings returns the missing and invalid settings of a build with %s', (_, settings, missing) => {
  // A line starts with the name of the setting and a colon, so the wording after it can change
  // freely.
  expect(missingSettings(settings).map((line) => line.split(':')[0])).toEqual(missing)
})

test('without settings, the command for the Android build stops and reports the missing settings', () => {
  const { PATH } = process.env
  // Only PATH is passed on, so settings in the developer's own environment can't make the command
  // succeed.
  const { status, stderr, stdout } = spawnSync(process.execPath, ['tools/android.mjs'], { env: { PATH }, encoding: 'utf8' })
  expect({ status, stdout }).toEqual({ status: 1, stdout: '' })
  expect(stderr).toMatch(/SERVER.*\n.*AES_KEY/)
})

test('each edition is a separate Android app, whose host name is a subdomain of the server', () => {
  const selvar = phoneConfig({ server: SERVER, edition: 'selvar' })
  expect(selvar).toMatchObject({ appId: 'com.qilantong', appName: '启岚通', server: { hostname: 'phone.app.example.com' } })
  expect(selvar.version.code).toBeGreaterThan(3_000_000)
  expect(phoneConfig({ server: SERVER, edition: 'light' })).toMatchObject({ appId: 'com.koltsoft.light', appName: '映川坊' })
})

test.each(['selvar', 'ravelo', 'tindra', 'kolt', 'wenla', 'light', 'pelora'])(
  'the logo of the edition %s can be converted to an Android vector drawable',
  (edition) => {
    const paths = vectorPaths(draw('{mark}', edition))
    // Collects the paths that don't start with a move command or lack a literal colour, so a
    // failure shows exactly those.
    expect(paths.filter((path) => !/:pathData="M.*:(fill|stroke)Color="#/i.test(path))).toEqual([])
  },
)
