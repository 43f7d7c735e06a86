import { isLoggedIn } from '../core/current_user'
import { accountFolder } from '../core/files/account'
import { namesIn, read } from '../platform/database'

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
  const paths = (await namesIn('files')).filter(isOpenToUser).map((file) => `/${file}`)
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
  contentOf(path).then(
    ({ byteLength }) => byteLength || undefined,
    () => undefined,
  )

/** Decrypts in memory: the file on the phone stays as it is. */
export const readFileDecrypted = async (path: string): Promise<string> =>
  new TextDecoder().decode(await contentOf(path))

async function contentOf(path: string): Promise<BufferSource> {
  const file = path.slice(1)
  const content = isOpenToUser(file) ? await read('files', file) : undefined
  if (!content) throw new Error('There is no such file')
  return content.bytes
}
