import { writeWallet } from '../../host/wallet'
import { appRoot, file_leggi, file_scrivi } from '../kernel/files'
import { double_json } from '../kernel/format'
import { host } from '../kernel/host'
import { state } from '../kernel/state'
import type { Dati } from '../kernel/types'
import { parseJson } from '../kernel/util'

const FILE = 'dati.json'

/** Fields of the customer record that never lie on the device in clear. */
const SECRETS = ['token', 'password', 'pin'] as const
type Protected = { protected: string }
const isProtected = (value: unknown): value is Protected => !!value && typeof value === 'object' && 'protected' in value

/** Writes the wallet file with the current card in its place. */
export async function SALVA_CARD() {
  const device = host()
  if (!device) return
  state.CARDS[state.CARD_INDEX] = state.CARD
  await writeWallet(device, appRoot(), state.CARDS)
}

/** Writes the signed-in customer's record. */
export async function SALVA_DATI() {
  const device = host()
  if (!device || !state.DATI) return
  const stored: Record<string, unknown> = { ...state.DATI }
  for (const key of SECRETS)
    if (stored[key]) stored[key] = { protected: await device.secrets.protect(String(stored[key])) }
  await file_scrivi(FILE, JSON.stringify(stored))
}

/** The customer saved on the device, with secrets in clear; a file that holds them in clear is written again. */
async function readDati(): Promise<Dati | undefined> {
  const device = host()
  if (!device) return undefined
  const stored = parseJson(double_json(await file_leggi(FILE).catch(() => ''))) as Record<string, unknown> | undefined
  if (!stored || typeof stored !== 'object') return undefined
  let inClear = false
  for (const key of SECRETS) {
    const value = stored[key]
    if (isProtected(value)) stored[key] = await device.secrets.reveal(value.protected).catch(() => '')
    else inClear ||= !!value
  }
  // Without its token the record is of no use: the device that protected it was another one.
  if (!stored.token) return undefined
  state.DATI = stored as Dati
  if (inClear) await SALVA_DATI().catch(console.warn)
  return state.DATI
}

/** Signs in the customer of the last start. */
export async function restoreCustomer() {
  state.LOGIN = !!(await readDati())
}
