type Key = string | (string | number)[]

const toPromise = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((done, fail) => {
    request.onsuccess = () => done(request.result)
    request.onerror = () => fail(request.error)
  })

/** A database on the device, for data that is too large for `storage` or changes too often. */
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
    this.db = await toPromise(request)
    // iPhones close it while another app is in front, and refuse to open it for a while.
    const openAgain = (): unknown => setTimeout(() => this.connect(name, tables).catch(openAgain), 1000)
    this.db.onclose = openAgain
  }

  keys<T extends Key>(table: string): Promise<T[]> {
    return toPromise(this.db.transaction(table).objectStore(table).getAllKeys()) as Promise<T[]>
  }

  get<T>(table: string, key: Key): Promise<T | undefined> {
    return toPromise(this.db.transaction(table).objectStore(table).get(key))
  }

  all<T>(table: string): Promise<T[]> {
    return toPromise(this.db.transaction(table).objectStore(table).getAll())
  }

  /** The records from the key `from` up to, but not including, `to`, in the order of their keys. */
  between<T>(table: string, from: Key, to: Key): Promise<T[]> {
    return toPromise(
      this.db
        .transaction(table)
        .objectStore(table)
        .getAll(IDBKeyRange.bound(from, to, false, true)),
    )
  }

  /** Writes all changes or none; `undefined` deletes a record. */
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
   * Replaces all records whose keys begin with `key` by `texts`. Unless `isUrgent`, it pauses while creating the texts, so that typing
   * isn't delayed. The old records remain until all new ones are on the disk, where they survive an empty battery. While a page is being
   * left, WebKit deletes records, but adds none: urgent texts overwrite the old ones and end with an empty text, after which old ones may
   * remain.
   */
  async replace(table: string, key: string[], texts: Iterable<string>, isUrgent = false): Promise<void> {
    const transaction = this.db.transaction(table, 'readwrite', { durability: 'strict' })
    const completion = new Promise<void>((done, fail) => {
      transaction.oncomplete = () => done()
      transaction.onabort = () => fail(transaction.error)
    })
    completion.catch(() => {})
    const store = transaction.objectStore(table)
    const oldKeys = IDBKeyRange.bound(key, [...key, []])
    if (!isUrgent) store.delete(oldKeys)
    let index = 0
    let start = performance.now()
    for (const text of texts) {
      const request = store.put(text, [...key, index++])
      if (isUrgent || performance.now() - start < 5) continue
      await toPromise(request)
      start = performance.now()
    }
    if (isUrgent && index) store.put('', [...key, index])
    else if (isUrgent) store.delete(oldKeys)
    transaction.commit()
    return completion
  }

  clear(...tables: string[]): Promise<void> {
    return this.change(tables, (transaction) => tables.forEach((table) => transaction.objectStore(table).clear()))
  }

  private change(tables: Iterable<string>, run: (transaction: IDBTransaction) => void): Promise<void> {
    const transaction = this.db.transaction([...tables], 'readwrite')
    run(transaction)
    return new Promise((done, fail) => {
      transaction.oncomplete = () => done()
      transaction.onabort = transaction.onerror = () => fail(transaction.error)
    })
  }

  close(): void {
    this.db.close()
  }
}
