import type { SkuDetailVo, SpecificationValueVo, SpecificationVo } from '@/http/groups/market'
import { defaultSku } from './product'

/** A specification value in the picker. */
export interface SpecificationChip extends SpecificationValueVo {
  isCheck: boolean
  /** No variant has this value. */
  noSpecInSku: boolean
  /** No variant in stock combines it with the selected values. */
  disabled: boolean
  /** Every specification has a value, so another value must be deselected first. */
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

/** Finds a variant by its specification values, which are selected one after the other. */
export class SkuSearch {
  readonly specifications: Specification[]
  readonly first: SkuDetailVo | undefined
  /** The variant that is shown. */
  sku: SkuDetailVo | undefined
  /** `sku` has exactly the selected values. */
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

  /** Selects or deselects a value. Returns an error message, or an empty text. */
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

  /** Called when every specification has a value. Returns whether a variant matches. */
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

  /** Called while some specifications have no value: disables the values that lead to no variant in stock. */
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
