import { createDecipheriv } from 'node:crypto'
import { settings } from '../settings'
import { refuse } from './core'

/** Decrypts a password, phone number or code from the app: AES, the last byte is the length of the padding. */
export function decrypt(text = ''): string {
  try {
    const cipher = createDecipheriv('aes-128-ecb', settings.aesKey, null).setAutoPadding(false)
    const bytes = Buffer.concat([cipher.update(text, 'base64'), cipher.final()])
    return bytes.subarray(0, bytes.length - bytes.at(-1)!).toString()
  } catch {
    return refuse('参数解密失败', 400)
  }
}
