import { Database } from '@/shell/database'
import { tabStorage } from '@/shell/storage'
import { isNative, newId } from '@/shell/system'

const table = 'copies'
const week = 7 * 24 * 60 * 60 * 1000
type Key = [place: string, run: string, piece: number]

/** Identifies the phone or the browser tab, in which the runs of the app follow each other. Survives a reload. */
function getInstanceId(): string {
  if (isNative) return 'phone'
  const name = tabStorage.get<string>('tab') ?? newId()
  tabStorage.set('tab', name)
  return name
}

/** The JSON text of a value, in pieces: a slow phone would take too long to write all rows of a large table at once. */
function* piecesOf(copy: unknown): Generator<string> {
  const lists: unknown[][] = []
  const mark = newId()
  const replaceLongLists = (_: string, value: unknown) =>
    Array.isArray(value) && value.length > 20 ? [mark + (lists.push(value) - 1)] : value
  const texts = JSON.stringify(copy, replaceLongLists).split(new RegExp(`"${mark}(\\d+)"`))
  for (const [i, text] of texts.entries()) {
    if (i % 2 === 0) {
      yield text
      continue
    }
    const list = lists[Number(text)]!
    // The user may empty the list in the meantime.
    for (let at = 0; at < list.length; at += 20) yield (at ? ',' : '') + JSON.stringify(list.slice(at, at + 20)).slice(1, -1)
  }
}

/** Saves data of this run for the next one, however it ends, and reads that of earlier runs. */
export class Snapshots<Copy> {
  private readonly run = String(Date.now())
  private hasData = false

  private constructor(
    private readonly instanceId: string,
    private readonly db: Database,
  ) {}

  static async open<Copy>(): Promise<Snapshots<Copy>> {
    return new Snapshots<Copy>(getInstanceId(), await Database.open('typed', [table]))
  }

  /** The saved data by run. */
  async earlier(): Promise<Map<string, Copy>> {
    const { db, instanceId } = this
    const runs = new Map<string, Copy>()
    for (const [owner, run] of await db.keys<Key>(table)) {
      if (owner !== instanceId) {
        // The tab was closed long ago.
        if (Number(run) < Date.now() - week) await db.replace(table, [owner, run], [])
      } else if (run !== this.run && !runs.has(run)) {
        const texts = [...(await db.between<string>(table, [instanceId, run], [instanceId, run, Infinity])), '']
        const text = texts.slice(0, texts.indexOf('')).join('')
        try {
          // Empty if the run has just been deleted.
          if (text) runs.set(run, JSON.parse(text) as Copy)
        } catch (failure) {
          // It would fail again at every start.
          console.error('Saved input cannot be read', failure)
          await this.drop(run)
        }
      }
    }
    return runs
  }

  /** Replaces this run's data. */
  async save(copy: Copy | undefined, isUrgent: boolean): Promise<void> {
    if (!copy && !this.hasData) return
    this.hasData = Boolean(copy)
    await this.db.replace(table, [this.instanceId, this.run], copy ? piecesOf(copy) : [], isUrgent)
  }

  /** Deletes the data of an earlier run, except `rest`. */
  async drop(run: string, rest?: Copy): Promise<void> {
    await this.db.replace(table, [this.instanceId, run], rest ? piecesOf(rest) : [])
  }
}
