export type Colour = [red: number, green: number, blue: number]

function luminance(colour: Colour) {
  const [red, green, blue] = colour.map(part => {
    const light = part / 255
    return light <= 0.04045 ? light / 12.92 : ((light + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}

/** From 1, the same, to 21, black on white. */
export function contrast(one: Colour, other: Colour) {
  const [dark, light] = [luminance(one), luminance(other)].sort((a, b) => a - b)
  return (light + 0.05) / (dark + 0.05)
}

/** What text needs on its ground. */
const READABLE = 4.5

/** The nearest shade of a colour in which text can be read on every one of the grounds. */
export function readable(text: Colour, grounds: Colour[]): Colour {
  const lowest = (colour: Colour) => Math.min(...grounds.map(ground => contrast(colour, ground)))
  const end = lowest([0, 0, 0]) > lowest([255, 255, 255]) ? 0 : 255
  for (let step = 0; ; step++) {
    const shade = text.map(part => Math.round(part + ((end - part) * step) / 20)) as Colour
    if (step === 20 || lowest(shade) >= READABLE) return shade
  }
}
