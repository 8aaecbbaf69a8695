import { defineComponent, reactive, toRaw, type CSSProperties, type PropType } from 'vue'
import { previewImage } from '@/shell/media'
import { toast } from '@/shell/notices'
import { fileAddress, thumbAddress } from '@/utils/space'
import { cellPictures, cellText, columnTotal, type TableColumn, type TableRow } from './table'

const style = { type: Object as PropType<CSSProperties>, default: undefined }

/** Shared by all tables: props, pages, ticks, cell texts and taps. */
export default defineComponent({
  props: {
    /** The field that identifies a row. */
    idAttr: { type: String, default: 'id' },
    /** All rows; with `pageByServer`, those of the current page. */
    list: { type: Array as PropType<TableRow[]>, default: () => [] },
    titles: { type: Array as PropType<TableColumn[]>, default: () => [] },
    selection: Boolean,
    loading: Boolean,
    /** Maximum number of ticked rows. With 1, a new tick replaces the last one. */
    max: { type: Number, default: 9999 },
    /** Shows row numbers. */
    order: Boolean,
    /** Maximum height in px, or "auto". */
    height: { type: [Number, String], default: 'auto' },
    fixThead: Boolean,
    fixTfoot: Boolean,
    /** The first text column stays visible: it shows to what the numbers belong. */
    fixColumn: Boolean,
    trStyle: style,
    tdStyle: style,
    thStyle: { type: Object as PropType<CSSProperties>, default: () => ({ textAlign: 'center' }) },
    tdClass: { type: String, default: '' },
    /** An empty table offers to add a row. */
    noDataAdd: Boolean,
    nullMsg: { type: String, default: '列表暂无数据' },
    /** A change sets the header's checkbox, whatever the rows are. */
    isTitleCheck: Boolean,
    disableCheckAll: Boolean,
    pageContainerStyle: { type: Object as PropType<CSSProperties>, default: () => ({ paddingBottom: '16rpx' }) },
    /** Number of rows on all pages; 0: the length of `list`. */
    totalSize: { type: Number, default: 0 },
    /** The parent loads each page when "loadDataByPage" is emitted. */
    pageByServer: Boolean,
    pageSize: { type: Number, default: 30 },
    currentPage: { type: Number, default: 1 },
  },
  emits: ['dataCheckBoxChange', 'trClick', 'tdClick', 'noDataAddClick', 'loadDataByPage'],
  data() {
    return { current: this.currentPage, titleCheck: false, waiting: false }
  },
  computed: {
    noData(): boolean {
      return this.list.length === 0
    },
    rowCount(): number {
      return this.totalSize || this.list.length
    },
    maxPage(): number {
      return Math.max(1, Math.ceil(this.rowCount / this.pageSize))
    },
    showPage(): boolean {
      return this.rowCount > this.pageSize
    },
    /** The rows of the current page. */
    showList(): TableRow[] {
      if (this.waiting) return []
      const rows = this.pageByServer || this.list.length <= this.pageSize ? this.list : this.getPageList()
      return rows.map((row) => reactive(row))
    },
    /** By column, cached until a number changes. */
    totals(): string[] {
      return this.titles.map((column) => this.getTotalNum(column))
    },
    /** Props for the grid inside the table. */
    grid() {
      return {
        rows: this.showList,
        titles: this.titles,
        totals: this.fixTfoot ? this.totals : undefined,
        selection: this.selection,
        order: this.order,
        fixThead: this.fixThead,
        fixColumn: this.fixColumn,
        loading: this.loading,
        allChecked: this.titleCheck,
        canCheckAll: this.canCheckAll,
        trStyle: this.trStyle,
        tdClass: this.tdClass,
      }
    },
    everyChecked(): boolean {
      return this.showList.every((row) => row.checked)
    },
    canCheckAll(): boolean {
      return this.max >= this.list.length && !this.disableCheckAll
    },
  },
  watch: {
    showList: 'updateTitleCheck',
    everyChecked: { handler: 'updateTitleCheck', immediate: true },
    isTitleCheck(checked: boolean) {
      this.titleCheck = checked
    },
    currentPage(page: number) {
      this.current = page
    },
  },
  created() {
    this.$watch(() => [this.list, this.list.length, this.list[0]], this.listChanged)
  },
  methods: {
    listChanged() {
      this.waiting = false
      if (!this.pageByServer) this.current = Math.min(this.current, this.maxPage)
      ;(this as { scrollReset?: () => void }).scrollReset?.()
    },
    updateTitleCheck() {
      this.titleCheck = this.everyChecked
    },
    resetCurPageNum(page: number) {
      this.current = page
    },
    getPageList(): TableRow[] {
      const page = Math.min(this.current, this.maxPage)
      return this.list.slice((page - 1) * this.pageSize, Math.min(page * this.pageSize, this.rowCount))
    },
    changePage({ current }: { current: number }) {
      this.current = current
      if (!this.pageByServer) return
      this.waiting = true
      this.$emit('loadDataByPage', current)
    },
    /** Reads the raw rows: with 10,000 reactive ones, every tick would be slow. */
    getCheckedData(): TableRow[] {
      const rows = toRaw(this.list)
      return rows.flatMap((row, i) => (toRaw(row).checked ? [this.list[i]!] : []))
    },
    itemCheckboxChange(row: TableRow) {
      const checked = row.checked ? [] : this.getCheckedData()
      if (checked.length >= this.max) {
        if (this.max !== 1) return toast(`最多可选${this.max}项`)
        for (const other of checked) reactive(other).checked = false
      }
      reactive(row).checked = !row.checked
      this.$emit('dataCheckBoxChange', this.getCheckedData())
    },
    allCheckboxChange({ value }: { value: boolean }) {
      for (const row of this.showList) row.checked = value
      this.titleCheck = value
      this.$emit('dataCheckBoxChange', this.getCheckedData())
    },
    trClick(item: TableRow, rowIndex: number) {
      this.$emit('trClick', { item, rowIndex })
    },
    tdClick(row: TableRow, col: TableColumn, rowIndex: number, colIndex: number) {
      if (!col.showImg) return this.$emit('tdClick', { row, col, rowIndex, colIndex })
      void previewImage(cellPictures(row, col).map(fileAddress))
    },
    getTotalNum(column: TableColumn): string {
      const total = columnTotal(this.list, column)
      return total && !this.order ? `合计: ${total}` : total
    },
    getRowContent: cellText,
    getImgUrl: thumbAddress,
    noDataAddClick() {
      this.$emit('noDataAddClick')
    },
  },
})
