/*
 * Compares the app's encryption, hashing and encoding with Node's own decryption and with fixed
 * results.
 */
import { createDecipheriv } from 'node:crypto'
import { expect, test } from 'vitest'
import { crypto } from '../src/utils/crypto'

test('the server can decrypt texts of any length', () => {
  const key = '0123456789abcdef'
  for (const text of ['', '密码 qilan123', 'x'.repeat(16), 'x'.repeat(17)]) {
    const encrypted = crypto.aes.encrypt(text, key)
    // Padding stays in the output so that the test can remove it itself: the last byte holds the
    // number of padding bytes, 16 after a text of exactly 16 bytes.
    const decipher = createDecipheriv('aes-128-ecb', key, null).setAutoPadding(false)
    const bytes = Buffer.concat([decipher.update(encrypted, 'base64'), decipher.final()])
    expect(bytes.subarray(0, -bytes.at(-1)!).toString()).toBe(text)
    expect(crypto.aes.decrypt(encrypted, key)).toBe(text)
  }
  // Without a key argument, equal texts must give different results.
  expect(crypto.aes.encrypt('13800000001')).not.toBe(crypto.aes.encrypt('13800000001'))
})

test('MD5 and Base64 use the UTF-8 bytes of a text', () => {
  expect(crypto.md5('启岚通')).toBe('9957828e278f263f9674e99cd653d4ad')
  expect(crypto.base64.encrypt('启岚通')).toBe('5ZCv5bKa6YCa')
  expect(crypto.base64.decrypt('5ZCv5bKa6YCa')).toBe('启岚通')
})
