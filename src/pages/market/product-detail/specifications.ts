import type { SkuDetailVo, SpecificationValueVo, SpecificationVo } from '@/http/groups/market'
import { defaultSku } from './product'

/** A value of a specification as the picker shows it. */
export interface SpecificationChip extends SpecificationValueVo {
  isCheck: boolean
  /** No variant has it at all. */
  noSpecInSku: boolean
  /** No variant has it together with what is chosen. */
  disabled: boolean
  /** Every specification has its value: another one has to be given back first. */
  chooseDisable: boolean
  noGoods: boolean
}

export interface Specification {
  id: string
  name: string
  chips: SpecificationChip[]
}

const isSameValue = (a: SpecificationValueVo, b: SpecificationValueVo) =>
  a.specificationId === b.specificationId && a.specificationValueId === b.specificationValueId
const hasValue = (sku: SkuDetailVo, value: SpecificationValueVo) => sku.specificationValueVoList?.some((it) => isSameValue(it, value))

/** Finds a variant by its values, one after the other. */
export class SkuSearch {
  readonly specifications: Specification[]
  readonly first: SkuDetailVo | undefined
  /** The variant that is shown. */
  sku: SkuDetailVo | undefined
  /** It is the one that the values name. */
  isSelectSku = false

  constructor(
    private readonly skus: readonly SkuDetailVo[],
    specifications: readonly SpecificationVo[],
  ) {
    this.first = this.sku = defaultSku(skus)
    this.specifications = specifications.map(({ specificationId: id, specificationName: name, specificationValueVoList: values }) => ({
      id,
      name,
      chips: (values ?? []).map((value) => ({
        ...value,
        isCheck: Boolean(this.first?.quantity && hasValue(this.first, value)),
        noSpecInSku: !skus.some((sku) => hasValue(sku, value)),
        disabled: false,
        chooseDisable: false,
        noGoods: false,
      })),
    }))
    if (this.first?.quantity) this.selectMatchingSku()
  }

  private get chips(): SpecificationChip[] {
    return this.specifications.flatMap(({ chips }) => chips)
  }

  /** Takes a value or gives it back; the answer says why not. */
  toggle(chip: SpecificationChip): string {
    if (chip.noSpecInSku || chip.disabled) return '当前商品已下架'
    if (chip.noGoods) return '当前商品缺货'
    if (chip.chooseDisable) return '请取消选中一个'
    for (const other of this.specifications.find(({ id }) => id === chip.specificationId)!.chips) {
      other.isCheck = other === chip && !chip.isCheck
    }
    const checked = this.chips.filter(({ isCheck }) => isCheck)
    if (checked.length === this.specifications.length) return this.selectMatchingSku() ? '' : '当前商品已下架'
    this.isSelectSku = false
    for (const it of this.chips) it.chooseDisable = it.noGoods = false
    if (checked.length) this.disableUnavailable(checked)
    else for (const it of this.chips) it.disabled = false
    return ''
  }

  /** Each specification has its value. */
  private selectMatchingSku(): boolean {
    const checked = this.chips.filter(({ isCheck }) => isCheck)
    for (const it of this.chips) {
      it.chooseDisable = !it.isCheck
      it.noGoods = false
    }
    const found = this.skus.findLast((sku) => sku.specificationValueVoList?.every((value) => checked.some((it) => isSameValue(it, value))))
    this.sku = found ?? this.first
    this.isSelectSku = Boolean(found)
    return this.isSelectSku
  }

  /** Some specifications are still open: which of their values lead to a variant? */
  private disableUnavailable(checked: SpecificationChip[]): void {
    this.sku = this.first
    const withFirstValue = this.skus.filter((sku) => hasValue(sku, checked[0]!))
    const withBothValues = withFirstValue.filter((sku) => hasValue(sku, checked.at(-1)!))
    const candidates = withBothValues.length ? withBothValues : withFirstValue
    for (const { chips } of this.specifications.filter((it) => !it.chips.some(({ isCheck }) => isCheck))) {
      for (const chip of chips) {
        const matching = candidates.filter((sku) => hasValue(sku, chip))
        chip.disabled = !matching.some(({ quantity }) => quantity !== 0)
        chip.noGoods = matching.some(({ quantity }) => quantity === 0)
      }
    }
  }
}
