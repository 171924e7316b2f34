import { contentType } from '../../host/content-type'
import { isSafePath } from '../../host/paths'
import { basename } from '../kernel/files'

/** Whether a name of the server can stand for one file or folder of the card: it must not lead anywhere else. */
export const isName = (name: string) => isSafePath(name) && !name.includes('/')

/** Only pictures are kept as pictures: among them lie files of the app, such as the saved answers of its services. */
export const isPicture = (name: string) => isName(name) && contentType(name).startsWith('image/')

/** The name under which a picture of the server is kept, if it can be. */
export function pictureName(address = ''): string | undefined {
  const name = basename(address)
  return isPicture(name) ? name : undefined
}
