import { bus } from '@/shell/events'
import { lostFiles, saveFile } from '@/shell/files'
import { download } from '@/shell/transfer'
import { storage } from '@/shell/storage'

/** `ID` is the message's; for the first frame of a video, it ends with "_snapshotUrl". */
export interface ChatFile {
  ID: string
  url: string
}

type Paths = Record<string, string>

const running = new Set<string>()
let store: { vIMFileMapping: Paths }
/** The user id of the files' owner. */
let phone = ''

const key = () => `chat_file_${phone}_cache.json`

/** Stores the files of chat messages for this user from now on. */
export function openChatFiles(user: string): void {
  phone = user
  store.vIMFileMapping = storage.get<Paths>(key()) ?? {}
  void forgetLostFiles(store.vIMFileMapping)
}

/** Browsers delete saved files when they need space; these are downloaded again. */
async function forgetLostFiles(paths: Paths): Promise<void> {
  const lost = new Set(await lostFiles(Object.values(paths)))
  for (const ID of Object.keys(paths)) if (lost.has(paths[ID]!)) delete paths[ID]
}

export function closeChatFiles(): void {
  if (phone) storage.set(key(), store.vIMFileMapping)
}

/** Downloads a file once and remembers its path. The paths are stored after the last pending download. */
async function saveChatFile({ ID, url }: ChatFile): Promise<void> {
  if (!url || store.vIMFileMapping[ID] || running.has(ID)) return
  const user = phone
  running.add(ID)
  try {
    const { statusCode, file } = await download({ url })
    if (statusCode !== 200) throw new Error(`status ${statusCode}`)
    const path = await saveFile(file)
    if (user === phone) store.vIMFileMapping[ID] = path
  } catch (failure) {
    console.warn('A chat file was not kept', failure)
  }
  running.delete(ID)
  if (!running.size) closeChatFiles()
}

export function installChatFiles(given: typeof store): void {
  store = given
  bus.on('imFileCache', (files: ChatFile[]) => files.forEach((file) => void saveChatFile(file)))
}
