import { isLoggedIn } from '../core/current_user'
import { accountFolder } from '../core/files/account'
import { namesIn, readParts } from '../platform/database'
import { isPart } from '../platform/divided_files'

export interface FolderEntry {
  name: string
  /** From the root, which is "/". */
  path: string
  isDir: boolean
  /** In bytes; absent for folders, empty files and those that can't be read. */
  size?: number
}

/** The lists of an account are for whoever has logged in to it. What lies outside the accounts' folders is nobody's. */
const isOpenToUser = (file: string) => !file.includes('/') || (isLoggedIn() && file.startsWith(`${accountFolder()}/`))

/** Folders first. */
export async function listFolder(path: string): Promise<FolderEntry[]> {
  const folder = path === '/' ? '/' : `${path}/`
  const paths = (await namesIn('files')).filter((file) => isOpenToUser(file) && !isPart(file)).map((file) => `/${file}`)
  const entries = new Map<string, boolean>()
  for (const file of paths) {
    if (!file.startsWith(folder)) continue
    const [name, ...rest] = file.slice(folder.length).split('/')
    entries.set(name!, rest.length > 0)
  }
  const listed = await Promise.all(
    [...entries].map(async ([name, isDir]) => ({
      name,
      path: folder + name,
      isDir,
      size: isDir ? undefined : await sizeOf(folder + name),
    })),
  )
  return listed.sort((one, other) => Number(other.isDir) - Number(one.isDir) || one.name.localeCompare(other.name))
}

const sizeOf = (path: string): Promise<number | undefined> =>
  contentsOf(path).then(
    (contents) => contents.reduce((size, { byteLength }) => size + byteLength, 0) || undefined,
    () => undefined,
  )

/** Decrypts in memory: the file on the phone stays as it is. */
export async function readFileDecrypted(path: string): Promise<string> {
  const texts = (await contentsOf(path)).map((bytes) => new TextDecoder().decode(bytes))
  return texts.length === 1 ? texts[0]! : `[${texts.map((text) => text.slice(1, -1)).join()}]`
}

/** A long list lies in parts, each a list by itself. */
async function contentsOf(path: string): Promise<BufferSource[]> {
  const file = path.slice(1)
  const parts = isOpenToUser(file) ? await readParts(file, () => false) : undefined
  if (!parts) throw new Error('There is no such file')
  return parts.map(({ content }) => {
    if (!content) throw new Error('The file can no longer be read')
    return content.bytes
  })
}
