import type { Host } from '../types'
import { files, TEMPORARY } from './files'

const QUALITY = 0.5

/** Phones open their camera, other machines ask for a file. */
function choose(from: 'camera' | 'album'): Promise<File | undefined> {
  // A browser without a fresh tap opens nothing, and tells nobody.
  if (!navigator.userActivation.isActive) return Promise.reject(new Error('pictures are taken after a tap'))
  return new Promise(resolve => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = 'image/*'
    if (from === 'camera') input.capture = 'environment'
    input.onchange = () => resolve(input.files?.[0])
    input.oncancel = () => resolve(undefined)
    input.click()
  })
}

/** Decoding turns the picture as its own data say; a transparent one gets the white of paper. */
async function toJpeg(file: File): Promise<Blob> {
  const picture = await createImageBitmap(file)
  const canvas = new OffscreenCanvas(picture.width, picture.height)
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
  context.fillStyle = '#fff'
  context.fillRect(0, 0, picture.width, picture.height)
  context.drawImage(picture, 0, 0)
  picture.close()
  return canvas.convertToBlob({ type: 'image/jpeg', quality: QUALITY })
}

const toBase64 = (blob: Blob) =>
  new Promise<string>((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).replace(/^.*?,/, ''))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })

export const camera: Host['camera'] = async ({ from, as }) => {
  const file = await choose(from)
  if (!file) return ''
  const jpeg = await toJpeg(file)
  if (as === 'base64') return toBase64(jpeg)
  // The app copies what it keeps.
  const path = `${TEMPORARY}/${crypto.randomUUID()}.jpg`
  await files.write(path, jpeg)
  return `file://${path}`
}
