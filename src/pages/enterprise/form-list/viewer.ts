import type { PagedList } from '@/components/kolt-paging/paged-list'
import { listedRowVersions, type ListRow } from '@/components/records/list-row'
import type { PagePort } from '@/shell/events'
import { toast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import type { RecordPageParams } from '../form-page/open'

/** The record page above a list, which shows its rows one by one. */
export class Viewer {
  /** Asked for last; it may be on its way, or never arrive. */
  private requestedRow: ListRow
  /** Where that row stood when it was last seen in the list: once it has left, the next one moves up there. */
  private lastIndex: number

  constructor(
    private page: PagePort,
    /** What the user sees there. */
    public row: ListRow,
    private list: PagedList<ListRow>,
    private paramsOf: (row: ListRow) => RecordPageParams,
  ) {
    this.requestedRow = row
    this.lastIndex = this.indexOf(row)
  }

  /** The page shows a record, maybe a newer version than the list does. */
  updateShownRow({ id, version }: { id: string; version?: number }): void {
    const { requestedRow } = this
    if (id === requestedRow.id)
      this.row = {
        ...requestedRow,
        version: version ?? requestedRow.version,
        subFormRowNoVersion: listedRowVersions(requestedRow, version),
      }
  }

  /** Something is being done to a record: that shows where the user is. */
  setBusy(isBusy: boolean): void {
    this.page.emit('listBusy', isBusy)
  }

  /** The record has changed, maybe so that the search does not find it any more. */
  refresh(): void {
    this.show(this.list.rows[this.indexOf(this.requestedRow)] ?? this.requestedRow)
  }

  /** Records are gone. Where the one asked for last is among them, the row that has moved up takes its place, or the last one. */
  showNext(): void {
    const index = this.indexOf(this.requestedRow)
    if (index >= 0) return void (this.lastIndex = index)
    // Whoever is waiting for the next one gets it by this.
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

  /** New records may have come in before the first one. */
  private async loadNeighbour(direction: 1 | -1): Promise<boolean> {
    if (direction < 0) return this.list.reloadPages()
    return !this.list.hasNext || this.list.more()
  }
}
