import { amount, flag, type Known, list, number, record, text } from '../kernel/records'

const readLine = record({
  text,
  qrCode: flag,
  /** 0 centre, 1 left, 2 right. */
  align: number,
  sizeW: amount,
  sizeH: amount,
  reverse: flag,
})
export type TallonLine = Known<typeof readLine>

/** A receipt, as the server sends it with an order. */
export const readTallon = record({
  /** 3: Bluetooth; 4: USB; any other: network. */
  printerType: amount,
  /** 2: the shop's till prints it. */
  printType: amount,
  printerIpAddress: text,
  printerPort: amount,
  document: list(readLine),
  pos: record({ ip_address: text, uuid: text }),
  printer: record({ id: text }),
  // The till's own matter.
  payload: value => value,
  headers: list(record({ key: text, value: text })),
})
export type TallonSettings = Known<typeof readTallon>

/** Of an order without a receipt nothing is to be printed. */
export const isReceipt = ({ printerType, printType }: TallonSettings) => !!(printerType || printType)
