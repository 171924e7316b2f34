import { contentType } from '../../host/content-type'
import { isWebPage } from './util'

/** Whether a file can be what its name says. No text has a byte that is zero, but every picture, font and film has. */
export function isGenuine(path: string, content: string): boolean {
  const type = contentType(path)
  if (/html|octet/.test(type)) return !!content
  if (/^text|json/.test(type)) return !!content && !isWebPage(content)
  if (type.endsWith('pdf')) return content.includes('%PDF-')
  // Servers draw some pictures as SVG, whatever they are called.
  return content.includes('\0') || (content.includes('<svg') && !/<html/i.test(content))
}
