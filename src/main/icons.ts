/** The faces that icons are drawn in. */
const FACES = [
  ['Free', '900'],
  ['Free', '400'],
  ['Brands', '400'],
]

/**
 * The app starts with the icons that it names itself. Any other is a blank (`--fa` of the root) in a face for that blank
 * alone: once the browser asks for it, somebody has named an icon, in a text or wherever else, and the sheet of all is due.
 */
export async function fetchIconsWhenNamed() {
  const faces = FACES.map(([family, weight]) => {
    const source = 'url(css/icons/webfonts/fa-v4compatibility.woff2)'
    const face = new FontFace(`Font Awesome 7 ${family}`, source, { weight, unicodeRange: 'U+2003' })
    document.fonts.add(face)
    return face.loaded
  })
  await Promise.race(faces).catch(() => {})
  document.head.append(
    Object.assign(document.createElement('link'), { rel: 'stylesheet', href: 'css/icons/css/all.css' }),
  )
}
