export interface ChosenFile {
  data: Uint8Array<ArrayBuffer>
  mediaType: string
  name: string
}

/** Lets the user pick a file of these MIME types (comma-separated); nothing when they change their mind. */
export function chooseFile(types: string): Promise<ChosenFile | undefined> {
  return new Promise((resolve, reject) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept: types })
    input.oncancel = () => resolve(undefined)
    input.onchange = () => {
      const [file] = input.files ?? []
      if (!file) return resolve(undefined)
      file
        .arrayBuffer()
        .then((bytes) => resolve({ data: new Uint8Array(bytes), mediaType: file.type, name: file.name }), reject)
    }
    input.click()
  })
}
