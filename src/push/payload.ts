/** What the push service hands over. Nobody vouches for its fields. */
type Push = { message?: unknown; title?: unknown; additionalData?: unknown }

export type Reading = {
  /**
   * "news" are the same for everybody who has the app: read in a dialog, and found again in the list. What the others open
   * comes at once, by a tap on a notice, or after their text; when they are hidden, never.
   */
  as: 'chat' | 'news' | 'page' | 'notice' | 'text' | 'hidden'
  title?: string
  message: string
  /** A page or a place outside. */
  opens: { azione: string; titolo: string; remoto: boolean }
  refreshesCart: boolean
  /** By it the shop hears that its news have been read. */
  id: string
  isTest: boolean
}

const text = (value: unknown) => (['string', 'number'].includes(typeof value) ? String(value) : '')

export function readPush(push: unknown): Reading {
  const { message, title, additionalData }: Push = Object(push)
  const data: Record<string, unknown> = Object(additionalData)
  const isSet = (name: string) => !!data[name] || !!Object(data.dati)[name]
  const isGeneric = data.tipo === 'generico'

  function way(): Reading['as'] {
    if (data.tipo === 'chat') return 'chat'
    if (!isGeneric) return 'news'
    if (!isSet('showMessage')) return data.foreground ? 'notice' : 'page'
    return data.foreground && isSet('hideForeground') ? 'hidden' : 'text'
  }

  return {
    as: way(),
    title: text(title) || undefined,
    message: text(message),
    opens: { azione: text(data.azione), titolo: text(data.azione_descrizione), remoto: isSet('apriRemoto') },
    refreshesCart: isGeneric && isSet('refreshCart'),
    id: text(data.id_notifica),
    isTest: !!data.test,
  }
}

/** The older service has one record for the notification and for what it carries. */
export function fromOlderService(payload: unknown): Push {
  const { badge: count, alert: message, sound, title, ...additionalData } = Object(payload)
  return { count, message, sound, title, additionalData } as Push
}
