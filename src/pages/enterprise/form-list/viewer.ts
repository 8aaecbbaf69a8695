import type { PagedList } from '@/components/kolt-paging/paged-list'
import { listedRowVersions, type ListRow } from '@/components/records/list-row'
import type { PagePort } from '@/shell/events'
import { toast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import type { RecordPageParams } from '../form-page/open'

/** The record page above a list, which shows its rows one by one. */
export class Viewer {
  /** The record requested last; it may still be loading, or have failed. */
  private requestedRow: ListRow
  /** Its last known index: if the row is removed, the next one moves there. */
  private lastIndex: number

  constructor(
    private page: PagePort,
    /** The row that the page shows. */
    public row: ListRow,
    private list: PagedList<ListRow>,
    private paramsOf: (row: ListRow) => RecordPageParams,
  ) {
    this.requestedRow = row
    this.lastIndex = this.indexOf(row)
  }

  /** Called when the page shows a record, maybe a newer version. */
  updateShownRow({ id, version }: { id: string; version?: number }): void {
    const { requestedRow } = this
    if (id === requestedRow.id)
      this.row = {
        ...requestedRow,
        version: version ?? requestedRow.version,
        subFormRowNoVersion: listedRowVersions(requestedRow, version),
      }
  }

  /** Shows on the record page that the list is submitting a change. */
  setBusy(isBusy: boolean): void {
    this.page.emit('listBusy', isBusy)
  }

  /** Loads the record again after a change, even if the search no longer finds it. */
  refresh(): void {
    this.show(this.list.rows[this.indexOf(this.requestedRow)] ?? this.requestedRow)
  }

  /** After a deletion: if the requested row is gone, shows the one that has moved up, or the last one. */
  showNext(): void {
    const index = this.indexOf(this.requestedRow)
    if (index >= 0) return void (this.lastIndex = index)
    // Cancels a pending step: this row takes its place.
    trackLatest(this)
    const { rows } = this.list
    const row = rows[this.lastIndex] ?? rows.at(-1)
    if (row) this.show(row)
    else this.page.emit('listClose')
  }

  async step(direction: 1 | -1): Promise<void> {
    const isNewest = trackLatest(this)
    const isLoaded = Boolean(this.findNeighbour(direction)) || (await this.loadNeighbour(direction))
    if (!isNewest()) return
    const row = this.findNeighbour(direction)
    if (row) return this.show(row)
    this.page.emit('listAtEnd')
    if (isLoaded) toast(direction > 0 ? '这是最后一条' : '这是第一条')
  }

  private show(row: ListRow): void {
    const index = this.indexOf(row)
    if (index >= 0) this.lastIndex = index
    this.requestedRow = row
    this.page.emit('listToView', this.paramsOf(row))
  }

  private indexOf({ id }: ListRow): number {
    return this.list.rows.findIndex((row) => row.id === id)
  }

  private findNeighbour(direction: 1 | -1): ListRow | undefined {
    const index = this.indexOf(this.requestedRow)
    if (index < 0) return this.list.rows[direction > 0 ? this.lastIndex : this.lastIndex - 1]
    return this.list.rows[index + direction]
  }

  /** New records may have been added before the first one. */
  private async loadNeighbour(direction: 1 | -1): Promise<boolean> {
    if (direction < 0) return this.list.reloadPages()
    return !this.list.hasNext || this.list.more()
  }
}
