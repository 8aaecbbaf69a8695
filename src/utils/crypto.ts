/*
 * Turns text into an MD5 hash, Base64 or AES output, and the latter two back into text, with UTF-8
 * bytes as the step between. AES results travel as Base64.
 */
import { ecb } from '@noble/ciphers/aes.js'
import { bytesToHex, bytesToUtf8, randomBytes, utf8ToBytes } from '@noble/ciphers/utils.js'
import { md5 } from '@noble/hashes/legacy.js'

const toBase64 = (bytes: Uint8Array): string => btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
const fromBase64 = (text: string): Uint8Array => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))

const aeskey = (key = __SETTINGS__.aesKey): Uint8Array => utf8ToBytes(key)
/**
 * `encrypt` and `decrypt` handle the padding themselves; without `disablePadding`, the library
 * would add its own on top.
 */
const cipher = (key?: string) => ecb(aeskey(key), { disablePadding: true })

/** Encrypts credentials, phone numbers and codes for requests. The server defines cipher and padding. */
export const crypto = {
  md5: (text: string): string => bytesToHex(md5(utf8ToBytes(text))),
  base64: {
    encrypt: (text: string): string => toBase64(utf8ToBytes(text)),
    decrypt: (text: string): string => bytesToUtf8(fromBase64(text)),
  },
  aes: {
    cfg: { mode: 'ECB', padding: 'ISO 10126' },
    aeskey,
    encrypt(text: string, key?: string): string {
      // A text of 5 bytes gets 11 more; one of 16 gets a whole block, so that `decrypt` finds a
      // count in the last byte for every length.
      const bytes = utf8ToBytes(text)
      // Random bytes; the last one is their number.
      const padding = randomBytes(16 - (bytes.length % 16))
      padding[padding.length - 1] = padding.length
      return toBase64(cipher(key).encrypt(new Uint8Array([...bytes, ...padding])))
    },
    decrypt(text: string, key?: string): string {
      const bytes = cipher(key).decrypt(fromBase64(text))
      return bytesToUtf8(bytes.subarray(0, bytes.length - bytes.at(-1)!))
    },
  },
}
