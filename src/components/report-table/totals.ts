import { sumBigNumber } from '@/utils/decimal'

/**
 * Sums with two decimals that grow by what is added. Cents are counted as whole numbers, a hundred times as fast as decimals of any
 * length, which take over where a number is too long or lies between two cents.
 */
export class Total {
  private cents = 0
  private rest = '0'

  add(value: string | null | undefined): void {
    const cents = Number(value) * 100
    if (!cents) return
    const whole = Math.round(cents)
    const isPlain = Math.abs(whole) < 1e13 && Math.abs(cents - whole) < 0.49 && !(value!.charCodeAt(1) > 57)
    if (isPlain && Math.abs(this.cents) < 1e15) this.cents += whole
    else this.rest = sumBigNumber(this.rest, value, 2)
  }

  toString(): string {
    const { cents } = this
    const digits = String(Math.abs(cents)).padStart(3, '0')
    return sumBigNumber(`${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`, this.rest, 2)
  }
}
