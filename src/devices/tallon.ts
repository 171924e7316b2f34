import { flag, list, number, optional, record, text } from '../kernel/records'

/** A receipt, as the server sends it with an order. */
export type TallonSettings = {
  /** 3: Bluetooth; 4: USB; any other: network. */
  printerType?: number
  /** 2: the shop's till prints it. */
  printType?: number
  printerIpAddress?: string
  printerPort?: number
  document?: TallonLine[]
  pos?: { ip_address: string; uuid: string }
  printer?: { id: string }
  payload?: unknown
  headers?: { key: string; value: string }[]
}

export type TallonLine = {
  text: string
  qrCode?: boolean
  /** 0 centre, 1 left, 2 right. */
  align?: number
  sizeW?: number
  sizeH?: number
  reverse?: boolean
}

export const readTallon = record<TallonSettings>({
  printerType: number,
  printType: number,
  printerPort: number,
  document: optional(
    list(
      record<TallonLine>({
        text: value => text(value ?? ''),
        qrCode: flag,
        align: number,
        sizeW: number,
        sizeH: number,
        reverse: flag,
      }),
    ),
  ),
  pos: optional(record<NonNullable<TallonSettings['pos']>>({ uuid: text })),
  printer: optional(record<NonNullable<TallonSettings['printer']>>({ id: text })),
  // The till's own matter.
  payload: value => value,
})
