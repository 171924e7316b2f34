/*
 * Turns a dish or a single ingredient into a finished picture. drawDish makes the random function
 * from the name, splits the look into base, sauce and visible ingredients, and sends evening
 * dishes to the bar and its DRINKS. For the others onTheTable picks the way of drawing by the
 * base: pizza, then board, then COOKED, then ON_PLATE. All parts are strings painted in the order
 * they are joined, so each recipe reads from the bottom up. One random function runs through the
 * whole picture, and moving a call changes what the later ones get.
 */
import { COOKED, cannolo, cutlet, fish, RAW, scoop, slab, steak, toast } from './cooked'
import { bar, DRINKS } from './drinks'
import {
  between,
  blob,
  disc,
  line,
  onCircle,
  pick,
  put,
  type Random,
  randomOf,
  shape,
  spread,
  strew,
  times,
} from './pen'
import { PIECES } from './pieces'
import { board, dough, far, heap, near, nest, plate, puddle, type Surface, scene, table } from './scenes'

/** How a dish is put together, the colour of its sauce, and what of its ingredients can be seen if not all. */
export type Look = [base: string, sauce?: string, seen?: string[]]

/**
 * Throws for a name that PIECES lacks. Ingredients of a dish are filtered for that beforehand, the
 * names given in a look are not.
 */
const piece = (random: Random, name: string) => PIECES[name].draw(random)

/** Some of each ingredient, well mixed, those named later on top. `share` is the part of what a pizza gets. */
function toppings(random: Random, names: string[], radius: number, share = 1, size = 1) {
  const pieces = names.flatMap((name, layer) => {
    // However small the share, each ingredient shows at least once.
    const count = Math.max(1, Math.round(PIECES[name].count * share))
    // The turn spreads each kind evenly between 0 and 1, whatever its count. Two of A get 0.25 and
    // 0.75, four of B get 0.125, 0.375, 0.625 and 0.875, which sorts to B A B B A B.
    return times(count, i => ({ name, layer, turn: (i + 0.5) / count }))
  })
  // Has to come before spread, whose callback looks up the kind of the i-th piece in this order.
  pieces.sort((a, b) => a.turn - b.turn)
  const places = spread(random, pieces.length, radius, i => pieces[i]?.name)
  // Places are tied to the pieces while they are still in mixed order; only then are they sorted
  // by layer, so that later ingredients lie on top without clustering. An ingredient with a count
  // of 1, such as a whole burrata would need, goes to the middle instead of its place.
  return near(
    pieces
      .map((one, i) => ({ ...one, place: PIECES[one.name].count === 1 ? onCircle(0, 0) : places[i] }))
      .sort((a, b) => a.layer - b.layer)
      .map(({ name, place }) => put(piece(random, name), place, random() * 360, size))
      .join(''),
  )
}

/** Pieces laid in a ring, each over the one before. */
const ring = (random: Random, names: string[], count: number, radius: number, size: number) =>
  near(
    times(count, i =>
      put(piece(random, names[i % names.length]), onCircle(radius, (i * 360) / count), random() * 90, size),
    ).join(''),
  )

/**
 * Spots of browning in the given colours. Callers match flat to the surface, so that the spots
 * stay on a slab that is wider than deep.
 */
const baked = (random: Random, colours: string[], radius: number, flat: number) =>
  strew(
    random,
    26,
    radius,
    r => shape(blob(r, between(r, 6, 15), { uneven: 0.3 }), pick(r, colours), 'opacity=".8"'),
    flat,
  )

const sugar = (random: Random) => strew(random, 80, 112, r => disc(between(r, 0.8, 1.8), '#fff'))

type Draw = (random: Random, seen: string[], sauce: string) => string

/**
 * Looked up before COOKED and ON_PLATE: a base listed here is served on a board whatever the
 * others hold.
 */
const ON_BOARD: Record<string, Draw> = {
  // Three groups to a row, at x -126, -10 and 106, in two rows. That makes room for six names; a
  // seventh would land on the fourth.
  tagliere: (random, seen) =>
    seen
      .map((name, i) => {
        // Two rows of four slices, 24 apart, so neighbours overlap.
        const slices = times(8, j =>
          put(piece(random, name), [(j % 4) * 24 - 36, j > 3 ? 24 : -14], random() * 50 - 25, 1.12),
        )
        return put(near(slices.join('')), [((i % 3) - 1) * 116 - 10, i > 2 ? 64 : -62])
      })
      .join(''),
  bruschette: (random, seen) =>
    times(4, i => {
      // Each morsel picks its kind at random, so seen must not be empty. The 0.7 is multiplied by
      // the 1.38 of the whole slice below and ends near 0.97.
      const topping = near(strew(random, 14, 44, r => put(piece(r, pick(r, seen)), [0, 0], 0, 0.7), 0.42))
      return put(toast + topping, [(i % 2) * 168 - 88, i > 1 ? 64 : -62], between(random, -9, 9), 1.38)
    }).join(''),
}

const ON_PLATE: Record<string, Draw> = {
  spaghetti: (random, seen, sauce) =>
    puddle(random, 114, sauce) + nest(random, 4.6) + toppings(random, seen, 78, 1, 1.05),
  tagliatelle: (random, seen, sauce) =>
    nest(random, 9) +
    heap(random, 60, 54, r =>
      shape(blob(r, between(r, 6, 13), { uneven: 0.3 }), pick(r, [sauce, '#7d2411', '#a4472a', '#c9603c'])),
    ) +
    toppings(random, seen, 40, 0.5, 0.8),
  // Borrows count, radius and piece from COOKED, so a change to the tortellini there shows in the
  // broth as well.
  brodo: (random, seen, sauce) =>
    disc(120, '#c99a45') +
    disc(117, sauce) +
    heap(random, COOKED.tortellini.count, COOKED.tortellini.radius, COOKED.tortellini.draw) +
    strew(random, 30, 108, r => disc(between(r, 1.5, 5.5), '#fff2b8', 'opacity=".65"')) +
    toppings(random, seen, 90, 0.6),
  sformato: (random, seen, sauce) => {
    // The sheets between the layers take the colour of aubergine if it is among the visible
    // ingredients, and a green otherwise.
    const sheet = seen.includes('melanzane') ? '#5b3348' : '#7d9448'
    return (
      puddle(random, 116, sauce) +
      put(
        slab([92, 64], '#f0c06c', [sauce, sheet, '#f7dfa6', sauce, sheet], 8) +
          baked(random, ['#fff0c9', '#e0963d', '#b0642a', sauce], 82, 0.66),
        [0, -16],
      ) +
      toppings(random, seen, 40, 0.5)
    )
  },
  // Both rings have an even number of pieces, so tomato and mozzarella alternate all the way
  // round. The inner one starts with the other kind.
  caprese: (random, seen) =>
    ring(random, ['pomodoro fresco', 'bufala'], 14, 76, 1.3) +
    ring(random, ['bufala', 'pomodoro fresco'], 4, 20, 1.2) +
    toppings(random, seen, 78, 1.2),
  carpaccio: (random, seen, sauce) => {
    // A function, so that each slice gets an outline of its own. The sauce here is the colour of
    // the meat, listed twice to come up more often than the lighter tone.
    const slice = () =>
      shape(blob(random, 44, { uneven: 0.1 }), pick(random, [sauce, sauce, '#d9857a'])) +
      line('M-24 -8Q0 -18 22 2M-18 14Q2 4 26 18', '#f7d3c6', 1.8, 'opacity=".7"')
    // The first nine stand 40 degrees apart on the outer circle. For the last four i * 90 gives
    // 360, 450, 540 and 630, a quarter turn apart on the inner one.
    const slices = times(13, i => put(slice(), i < 9 ? onCircle(74, i * 40) : onCircle(26, i * 90), random() * 360))
    return near(slices.join('')) + toppings(random, seen, 80)
  },
  burrata: (random, seen) =>
    ring(random, seen, 16, 92, 1.15) +
    near(put(piece(random, 'burrata'), [0, 0], 0, 1.5)) +
    toppings(random, ['basilico'], 30, 0.5),
  tagliata: (random, seen) => toppings(random, ['rucola'], 104, 2.6, 1.15) + steak + toppings(random, seen, 80, 0.9),
  // The first visible ingredient is laid on the meat in three overlapping slices, so the list
  // needs at least one name.
  cotoletta: (random, seen, sauce) =>
    puddle(random, 116, sauce) +
    cutlet(random) +
    near(times(3, i => put(piece(random, seen[0]), [(i % 2) * 20 - 12, i * 34 - 36], i * 9 - 8, 2)).join('')) +
    near(
      strew(random, 6, 44, r => shape(blob(r, between(r, 15, 25), { uneven: 0.3 }), '#fbe4a2', 'opacity=".94"'), 0.7),
    ) +
    baked(random, ['#fff6da', '#e9a94d'], 52, 0.7) +
    near(put(piece(random, 'limone'), [84, 62], 0, 1.1)),
  pesce: (random, seen) =>
    toppings(random, seen, 104, 1.2, 1.1) +
    put(fish, [0, 0], -8, 1.06) +
    near(put(piece(random, 'limone'), [6, 4], 0, 0.9)),
  budino: (random, seen, sauce) =>
    puddle(random, 104, sauce) +
    far(disc(66, '#e4d4b6') + put(disc(62, '#fffaf0'), [-1, -3])) +
    line('M-40 -26A48 48 0 0 1 4 -48', '#fff', 5) +
    puddle(random, 38, sauce) +
    toppings(random, seen, 28, 0.7) +
    ring(random, [seen[0]], 10, 88, 0.9),
  // With radius 0 the toppings gather in the middle, and the share of 0.3 keeps them few. They
  // move up by the same 26 as the slab, or they would slip off its top.
  tiramisu: (random, seen) =>
    strew(random, 70, 112, r => disc(between(r, 0.8, 2), '#7c4a2c')) +
    put(
      slab([94, 58], '#4a2614', ['#fff1d3', '#b27a41', '#fff1d3', '#a06a34'], 14) +
        strew(random, 260, 84, r => disc(between(r, 0.8, 2.3), pick(r, ['#2c140b', '#7c4a2c', '#9a6240'])), 0.62),
      [0, -26],
    ) +
    put(toppings(random, seen, 0, 0.3, 1.3), [0, -26]),
  'zuppa inglese': (random, seen, sauce) =>
    put(
      slab([90, 52], '#f8d676', [sauce, '#f8d676', '#5a2d18', '#f8d676', sauce], 12) +
        baked(random, ['#fff0b8', '#eebb4c'], 74, 0.56),
      [0, -28],
    ) + put(toppings(random, seen, 56, 1.6), [0, -28]),
  // The two pieces mirror each other: side -1 gives [-58, -26] turned by -7, side 1 gives [58, 2]
  // turned by 7.
  torta: (random, seen, sauce) =>
    [-1, 1]
      .map(side =>
        put(
          slab([52, 44], '#d48a31', [sauce, '#f4cf85', '#c07a2a'], 13) +
            baked(random, ['#8a4a17', '#f0b55c', '#b36a22'], 36, 0.9),
          [side * 58, side * 14 - 12],
          side * 7,
        ),
      )
      .join('') +
    sugar(random) +
    near(put(piece(random, seen[0]), [-6, 84], 0, 0.9)),
  cannoli: random => put(cannolo(random), [-4, -38], -10) + put(cannolo(random), [6, 40], -4) + sugar(random),
  // A sauce colours all three scoops alike; without one they get three fixed pairs, dark before
  // light as scoop expects. The angles -90, 30 and 150 put the first at the top, with the others
  // over it.
  gelato: (random, seen, sauce) => {
    const flavours = sauce
      ? times(3, () => ['#d5cf8f', sauce])
      : [
          ['#d9b061', '#fdeab6'],
          ['#3e1f12', '#7a4629'],
          ['#7f9448', '#bccb82'],
        ]
    return (
      far(disc(112, '#cfdde0') + disc(105, '#eef5f4')) +
      near(flavours.map((flavour, i) => put(scoop(random, flavour), onCircle(44, i * 120 - 90))).join('')) +
      toppings(random, seen, 74, 0.5, 0.9)
    )
  },
  grigliata: (random, seen) => {
    // Six pieces 33 apart. The rows are 46 apart and centred on the plate: three names give y -46,
    // 0 and 46, two give -23 and 23.
    const row = (name: string, y: number) =>
      times(6, i => put(piece(random, name), [i * 33 - 82, y], between(random, -20, 20), 1.35))
    return near(seen.flatMap((name, i) => row(name, i * 46 - ((seen.length - 1) * 46) / 2)).join(''))
  },
  /** Stewed so long that the pieces have taken its colour. */
  crema: (random, seen, sauce) =>
    puddle(random, 112, sauce) +
    toppings(random, seen, 92, 5, 1.1) +
    shape(blob(random, 108, { uneven: 0.08 }), sauce, 'opacity=".5"') +
    strew(random, 30, 100, r => shape(blob(r, between(r, 4, 10), { uneven: 0.35 }), '#f7b267', 'opacity=".5"')),
  /** Much of the first ingredient, with some of the others. */
  monte: (random, [first, ...others]) =>
    heap(random, 52, 92, r => piece(r, first)) + toppings(random, others, 84, 0.8, 1.05),
}

/** Pieces of one kind, with or without a sauce. */
function cooked(random: Random, name: string, seen: string[], sauce: string) {
  const { count, radius, draw } = COOKED[name]
  // A function, so the drops are made, and use up random numbers, only if there is a sauce. It
  // then lies both under the heap and in splashes on it.
  const drops = () =>
    strew(random, 16, 84, r => shape(blob(r, between(r, 5, 13), { uneven: 0.35 }), sauce, 'opacity=".85"'))
  return (
    (sauce && puddle(random, 116, sauce)) +
    heap(random, count, radius, draw) +
    (sauce && near(drops())) +
    toppings(random, seen, 84, 0.8)
  )
}

function onTheTable(random: Random, base: string, seen: string[], sauce: string) {
  // Tested first, by prefix, so any base beginning with pizza gets a dough; only the exact name
  // pizza rossa passes true to it.
  if (base.startsWith('pizza')) return dough(random, base === 'pizza rossa') + toppings(random, seen, 116)
  if (ON_BOARD[base]) return board(random, ON_BOARD[base](random, seen, sauce))
  // ON_PLATE is the last resort: a base found in none of the tables throws here.
  return plate(random, COOKED[base] ? cooked(random, base, seen, sauce) : ON_PLATE[base](random, seen, sauce))
}

export function drawDish(dish: { nome: string; surface: Surface; look: Look; ingredients: { name: string }[] }) {
  const random = randomOf(dish.nome)
  const { surface, ingredients } = dish
  const [base, sauce = '', seen] = dish.look
  // In the evening the base is a key of DRINKS, and the list of visible ingredients plays no part.
  if (surface === 'notte') return scene(bar(random), DRINKS[base](random, sauce))
  // A list in the look replaces the ingredients altogether, even an empty one. Otherwise those
  // without a drawing in PIECES are dropped silently.
  const visible = seen ?? ingredients.flatMap(({ name }) => (PIECES[name] ? name : []))
  return scene(table(random, surface), onTheTable(random, base, visible, sauce))
}

/** An ingredient by itself: some of it, or a bowl full. */
export function drawIngredient({ name, colour }: { name: string; colour?: string }) {
  const random = randomOf(name)
  // RAW wins over PIECES, so that meat or bread appears as it came in. If neither knows the name,
  // only an ingredient with a colour can be drawn, because that branch never calls draw.
  const draw = RAW[name] ?? PIECES[name]?.draw
  const food = colour
    ? puddle(random, 108, colour) + puddle(random, 66, colour)
    : near(strew(random, 14, 84, r => put(draw(r), [0, 0], 0, PIECES[name]?.count === 1 ? 1 : 1.6)))
  return scene(table(random, 'legno'), plate(random, food))
}
