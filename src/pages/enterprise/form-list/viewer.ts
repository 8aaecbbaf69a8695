import type { PagedList } from '@/components/kolt-paging/paged-list'
import { listedRowVersions, type ListRow } from '@/components/records/list-row'
import type { PagePort } from '@/shell/events'
import { toast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import type { RecordPageParams } from '../form-page/open'

/** The record page above a list, which shows its rows one by one. */
export class Viewer {
  /** Asked for last; it may be on its way, or never arrive. */
  private next: ListRow
  /** Where that row stood when it was last seen in the list: once it has left, the next one moves up there. */
  private at: number

  constructor(
    private page: PagePort,
    /** What the user sees there. */
    public row: ListRow,
    private list: PagedList<ListRow>,
    private paramsOf: (row: ListRow) => RecordPageParams,
  ) {
    this.next = row
    this.at = this.placeOf(row)
  }

  /** The page shows a record, maybe a newer version than the list does. */
  shows({ id, version }: { id: string; version?: number }): void {
    const { next } = this
    if (id === next.id) this.row = { ...next, version: version ?? next.version, subFormRowNoVersion: listedRowVersions(next, version) }
  }

  /** Something is being done to a record: that shows where the user is. */
  works(isBusy: boolean): void {
    this.page.emit('listWorks', isBusy)
  }

  /** The record has changed, maybe so that the search does not find it any more. */
  refresh(): void {
    this.show(this.list.rows[this.placeOf(this.next)] ?? this.next)
  }

  /** Records are gone. Where the one asked for last is among them, the row that has moved up takes its place, or the last one. */
  showNext(): void {
    const place = this.placeOf(this.next)
    if (place >= 0) return void (this.at = place)
    // Whoever is waiting for the next one gets it by this.
    trackLatest(this)
    const { rows } = this.list
    const row = rows[this.at] ?? rows.at(-1)
    if (row) this.show(row)
    else this.page.emit('listClose')
  }

  async step(by: 1 | -1): Promise<void> {
    const isNewest = trackLatest(this)
    const isKnown = Boolean(this.beside(by)) || (await this.fetchBeside(by))
    if (!isNewest()) return
    const row = this.beside(by)
    if (row) return this.show(row)
    this.page.emit('listStays')
    if (isKnown) toast(by > 0 ? '这是最后一条' : '这是第一条')
  }

  private show(row: ListRow): void {
    const place = this.placeOf(row)
    if (place >= 0) this.at = place
    this.next = row
    this.page.emit('listToView', this.paramsOf(row))
  }

  private placeOf({ id }: ListRow): number {
    return this.list.rows.findIndex((row) => row.id === id)
  }

  private beside(by: 1 | -1): ListRow | undefined {
    const at = this.placeOf(this.next)
    if (at < 0) return this.list.rows[by > 0 ? this.at : this.at - 1]
    return this.list.rows[at + by]
  }

  /** New records may have come in before the first one. */
  private async fetchBeside(by: 1 | -1): Promise<boolean> {
    if (by < 0) return this.list.reloadPages()
    return !this.list.hasNext || this.list.more()
  }
}
