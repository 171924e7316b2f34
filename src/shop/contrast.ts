export type Colour = [red: number, green: number, blue: number]

const BLACK: Colour = [0, 0, 0]
export const WHITE: Colour = [255, 255, 255]

function luminance(colour: Colour) {
  const [red, green, blue] = colour.map(part => {
    const light = part / 255
    return light <= 0.04045 ? light / 12.92 : ((light + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

export const mix = (one: Colour, other: Colour, share: number) =>
  one.map((part, i) => Math.round(part + (other[i] - part) * share)) as Colour

/** From 1, the same, to 21, black on white. */
export function contrast(one: Colour, other: Colour) {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

/** What text needs on its ground. */
const READABLE = 4.5

const worst = (text: Colour, grounds: Colour[]) => Math.min(...grounds.map(ground => contrast(text, ground)))

export const isReadable = (text: Colour, grounds: Colour[]) => worst(text, grounds) >= READABLE

/** Black or white. */
export const plainest = (grounds: Colour[]) => (worst(BLACK, grounds) > worst(WHITE, grounds) ? BLACK : WHITE)

/** The nearest shade of a colour in which text can be read on every one of the grounds. */
export function readable(text: Colour, grounds: Colour[]): Colour {
  if (isReadable(text, grounds)) return text
  const end = plainest(grounds)
  // White on orange would have to pass all greys on its way.
  const [light, ...lights] = [text, ...grounds].map(luminance)
  if (end === BLACK ? light >= Math.max(...lights) : light <= Math.min(...lights)) return end
  for (let step = 1; ; step++) {
    const shade = mix(text, end, step / 20)
    if (step === 20 || isReadable(shade, grounds)) return shade
  }
}
