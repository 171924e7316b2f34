import { perInstance } from '../server/registry'

/** An e-mail or an SMS that the shop has sent to a customer. `link` is what she has to open. */
export type Letter = { by: 'email' | 'sms'; to: string; text: string; link?: string }

/** Nothing leaves this machine: what was sent, the latest first, is read at `posta.php`. */
export const letters = perInstance<Letter[]>(() => [])
