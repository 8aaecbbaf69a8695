import { Database } from '@/shell/database'
import { tabStorage } from '@/shell/storage'
import { isNative, newId } from '@/shell/system'

const table = 'copies'
const week = 7 * 24 * 60 * 60 * 1000
type Key = [place: string, run: string, piece: number]

/** The runs of the app on a phone follow each other, in a browser those of one tab; its name lasts over a reload. */
function getInstanceId(): string {
  if (isNative) return 'phone'
  const name = tabStorage.get<string>('tab') ?? newId()
  tabStorage.set('tab', name)
  return name
}

/** The JSON text of something, in pieces: a cheap phone would take too long to write all rows of a large table at once. */
function* piecesOf(copy: unknown): Generator<string> {
  const lists: unknown[][] = []
  const mark = newId()
  const standIn = (_: string, value: unknown) => (Array.isArray(value) && value.length > 20 ? mark + (lists.push(value) - 1) : value)
  const texts = JSON.stringify(copy, standIn).split(new RegExp(`"${mark}(\\d+)"`))
  for (const [i, text] of texts.entries()) {
    if (i % 2 === 0) {
      yield text
      continue
    }
    const list = lists[Number(text)]!
    for (let at = 0; at < list.length; at += 20) yield (at ? ',' : '[') + JSON.stringify(list.slice(at, at + 20)).slice(1, -1)
    yield ']'
  }
}

/** What this run of the app keeps for the next one, whatever ends it, and what the runs before it have left. */
export class Snapshots<Copy> {
  private readonly run = String(Date.now())
  private isThere = false

  private constructor(
    private readonly instanceId: string,
    private readonly db: Database,
  ) {}

  static async open<Copy>(): Promise<Snapshots<Copy>> {
    return new Snapshots<Copy>(getInstanceId(), await Database.open('typed', [table]))
  }

  /** By their runs. */
  async earlier(): Promise<Map<string, Copy>> {
    const { db, instanceId } = this
    const runs = new Map<string, Copy>()
    for (const [owner, run] of await db.keys<Key>(table)) {
      if (owner !== instanceId) {
        // Its tab was closed long ago.
        if (Number(run) < Date.now() - week) await db.replace(table, [owner, run], [])
      } else if (run !== this.run && !runs.has(run)) {
        const texts = [...(await db.between<string>(table, [instanceId, run], [instanceId, run, Infinity])), '']
        runs.set(run, JSON.parse(texts.slice(0, texts.indexOf('')).join('')) as Copy)
      }
    }
    return runs
  }

  /** Takes the place of what this run has kept until now. */
  async keep(copy: Copy | undefined, isUrgent: boolean): Promise<void> {
    if (!copy && !this.isThere) return
    this.isThere = Boolean(copy)
    await this.db.replace(table, [this.instanceId, this.run], copy ? piecesOf(copy) : [], isUrgent)
  }

  /** Of an earlier run only the rest stays. */
  async drop(run: string, rest?: Copy): Promise<void> {
    await this.db.replace(table, [this.instanceId, run], rest ? piecesOf(rest) : [])
  }
}
