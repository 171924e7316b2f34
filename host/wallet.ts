import type { FileError, Host } from './types'

/** What this file must know of a card; the app's own type says more. */
export type Card = { cliente?: { pin?: string } }
export type Cards<C extends Card = Card> = Record<string, C>

type Device = Pick<Host, 'files' | 'secrets'>
type StoredPin = string | { protected: string }

const file = (root: string) => `${root}/cards.json`
const pinOf = (card: Card) => card.cliente?.pin as StoredPin | undefined
const withPin = <C extends Card>(card: C, pin: StoredPin): C => ({ ...card, cliente: { ...card.cliente, pin } })

/** The cards by index, their PINs in clear. `seed` is the text of a new wallet; null in a build that starts empty. */
export async function readWallet<C extends Card = Card>(
  { files, secrets }: Device,
  root: string,
  seed: string | null,
): Promise<Cards<C>> {
  const text = await files.read(file(root)).catch((error: FileError) => {
    if (error.code === 'missing') return null
    throw error
  })
  const stored = text === null ? null : parseCards<C>(text)
  if (!stored) {
    const begin = async () => {
      if (text !== null) await files.move(file(root), `${root}/cards.unreadable.${Date.now()}.json`)
      if (seed === null) return
      await files.makeFolder(`${root}/cards/card_0`)
      await files.write(file(root), seed)
    }
    // A full device keeps no new wallet; the next start tries again.
    await begin().catch(console.warn)
    return seed === null ? {} : JSON.parse(seed)
  }

  let inClear = false
  // The shop of a package always has its card.
  const cards: Cards<C> = seed ? JSON.parse(seed) : {}
  for (const [index, card] of Object.entries(stored)) {
    const pin = pinOf(card)
    inClear ||= !!pin && typeof pin !== 'object'
    // A PIN that another device protected is lost; the customer signs in again.
    cards[index] =
      pin && typeof pin === 'object' ? withPin(card, await secrets.reveal(pin.protected).catch(() => '')) : card
  }
  // On a full device the PIN stays as it is until the next start; the cards are there all the same.
  if (inClear) await writeWallet({ files, secrets }, root, cards).catch(console.warn)
  return cards
}

export async function writeWallet({ files, secrets }: Device, root: string, cards: Cards): Promise<void> {
  const stored: Cards = {}
  for (const [index, card] of Object.entries(cards)) {
    const pin = pinOf(card)
    stored[index] =
      pin && typeof pin !== 'object' ? withPin(card, { protected: await secrets.protect(String(pin)) }) : card
  }
  await files.write(file(root), JSON.stringify(stored))
}

function parseCards<C extends Card>(text: string): Cards<C> | null {
  try {
    const cards = JSON.parse(text)
    const isRecord = (value: unknown) => typeof value === 'object' && value !== null && !Array.isArray(value)
    return isRecord(cards) && Object.values(cards).every(isRecord) ? cards : null
  } catch {
    return null
  }
}
