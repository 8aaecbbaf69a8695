type Key = string | (string | number)[]

const settled = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((done, fail) => {
    request.onsuccess = () => done(request.result)
    request.onerror = () => fail(request.error)
  })

/** The phone's database: records under their keys, for what is too much or too lively for `storage`. */
export class Database {
  private db!: IDBDatabase

  private constructor() {}

  static async open(name: string, tables: string[]): Promise<Database> {
    const database = new Database()
    await database.connect(name, tables)
    return database
  }

  private async connect(name: string, tables: string[]): Promise<void> {
    const request = indexedDB.open(name, 1)
    request.onupgradeneeded = () => tables.forEach((table) => request.result.createObjectStore(table))
    this.db = await settled(request)
    // iPhones close it while another app is in front, and refuse to open it for a while.
    const openAgain = (): unknown => setTimeout(() => this.connect(name, tables).catch(openAgain), 1000)
    this.db.onclose = openAgain
  }

  keys<T extends Key>(table: string): Promise<T[]> {
    return settled(this.db.transaction(table).objectStore(table).getAllKeys()) as Promise<T[]>
  }

  get<T>(table: string, key: Key): Promise<T | undefined> {
    return settled(this.db.transaction(table).objectStore(table).get(key))
  }

  all<T>(table: string): Promise<T[]> {
    return settled(this.db.transaction(table).objectStore(table).getAll())
  }

  /** The records from one key up to, not including, another; in the order of their keys. */
  between<T>(table: string, from: Key, to: Key): Promise<T[]> {
    return settled(
      this.db
        .transaction(table)
        .objectStore(table)
        .getAll(IDBKeyRange.bound(from, to, false, true)),
    )
  }

  /** Writes all or nothing; `undefined` takes a record away. */
  write(changes: [table: string, key: Key, value: unknown][]): Promise<void> {
    return this.change(new Set(changes.map(([table]) => table)), (transaction) => {
      for (const [table, key, value] of changes) {
        const store = transaction.objectStore(table)
        if (value === undefined) store.delete(key)
        else store.put(value, key)
      }
    })
  }

  /**
   * Puts texts side by side in place of those that begin with the same key. Whoever types meanwhile isn't held up by the making of
   * them, unless it is urgent; until all of them lie on the disk, where they outlive an empty battery, the former ones stand.
   * Of what a page asks for while it is being left, WebKit deletes, but puts nothing: what is urgent goes over the former ones, and
   * ends with an empty text, behind which some of them may stay.
   */
  async replace(table: string, key: string[], texts: Iterable<string>, isUrgent = false): Promise<void> {
    const transaction = this.db.transaction(table, 'readwrite', { durability: 'strict' })
    const ended = new Promise<void>((done, fail) => {
      transaction.oncomplete = () => done()
      transaction.onabort = () => fail(transaction.error)
    })
    ended.catch(() => {})
    const store = transaction.objectStore(table)
    const former = IDBKeyRange.bound(key, [...key, []])
    if (!isUrgent) store.delete(former)
    let place = 0
    let begun = performance.now()
    for (const text of texts) {
      const request = store.put(text, [...key, place++])
      if (isUrgent || performance.now() - begun < 5) continue
      await settled(request)
      begun = performance.now()
    }
    if (isUrgent && place) store.put('', [...key, place])
    else if (isUrgent) store.delete(former)
    transaction.commit()
    return ended
  }

  clear(...tables: string[]): Promise<void> {
    return this.change(tables, (transaction) => tables.forEach((table) => transaction.objectStore(table).clear()))
  }

  private change(tables: Iterable<string>, work: (transaction: IDBTransaction) => void): Promise<void> {
    const transaction = this.db.transaction([...tables], 'readwrite')
    work(transaction)
    return new Promise((done, fail) => {
      transaction.oncomplete = () => done()
      transaction.onabort = transaction.onerror = () => fail(transaction.error)
    })
  }

  close(): void {
    this.db.close()
  }
}
