/** What the push service hands over. Nobody vouches for its fields. */
export type Push = { message?: unknown; title?: unknown; additionalData?: unknown }

/** What a push asks for. `opens` names a page or a place outside. */
type Request = {
  title?: string
  message: string
  opens: { azione: string; titolo: string; remoto: boolean }
}

export type Reading = Request &
  (
    | { as: 'chat' }
    /** The same for everybody who has the app: read in a dialog, and found again in the list. */
    | { as: 'news'; id: string; isTest: boolean }
    /** What it opens comes at once, by a tap on a notice, or after its text; when it is hidden, never. */
    | { as: 'page' | 'notice' | 'text' | 'hidden'; refreshesCart: boolean }
  )

const text = (value: unknown) => (['string', 'number'].includes(typeof value) ? String(value) : '')

export function readPush(push: unknown): Reading {
  const { message, title, additionalData }: Push = Object(push)
  const data: Record<string, unknown> = Object(additionalData)
  const isSet = (name: string) => !!data[name] || !!Object(data.dati)[name]
  const request: Request = {
    title: text(title) || undefined,
    message: text(message),
    opens: { azione: text(data.azione), titolo: text(data.azione_descrizione), remoto: isSet('apriRemoto') },
  }
  if (data.tipo === 'chat') return { ...request, as: 'chat' }
  if (data.tipo !== 'generico') return { ...request, as: 'news', id: text(data.id_notifica), isTest: !!data.test }
  const isInFront = !!data.foreground
  const refreshesCart = isSet('refreshCart')
  if (!isSet('showMessage')) return { ...request, as: isInFront ? 'notice' : 'page', refreshesCart }
  return { ...request, as: isInFront && isSet('hideForeground') ? 'hidden' : 'text', refreshesCart }
}

/** The older service has one record for the notification and for what it carries. */
export function fromOlderService(payload: unknown): Push {
  const { badge: count, alert: message, sound, title, ...additionalData } = Object(payload)
  return { count, message, sound, title, additionalData } as Push
}
