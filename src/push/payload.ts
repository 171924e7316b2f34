import { flag, record, text } from '../kernel/records'

/** What stands with the others or in a record of its own. */
const FLAGS = { showMessage: flag, hideForeground: flag, apriRemoto: flag, refreshCart: flag }
const readFlags = record(FLAGS)

/** What the push service hands over. Nobody vouches for its fields. */
const readPayload = record({
  message: text,
  title: text,
  additionalData: record({
    ...FLAGS,
    tipo: text,
    foreground: flag,
    test: flag,
    azione: text,
    azione_descrizione: text,
    id_notifica: text,
    dati: readFlags,
  }),
})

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

export function readPush(push: unknown): Reading {
  const { message, title, additionalData: data } = readPayload(push)
  const isSet = (name: keyof typeof FLAGS) => data[name] || data.dati[name]
  const isGeneric = data.tipo === 'generico'

  function way(): Reading['as'] {
    if (data.tipo === 'chat') return 'chat'
    if (!isGeneric) return 'news'
    if (!isSet('showMessage')) return data.foreground ? 'notice' : 'page'
    return data.foreground && isSet('hideForeground') ? 'hidden' : 'text'
  }

  return {
    as: way(),
    title: title || undefined,
    message,
    opens: { azione: data.azione, titolo: data.azione_descrizione, remoto: isSet('apriRemoto') },
    refreshesCart: isGeneric && isSet('refreshCart'),
    id: data.id_notifica,
    isTest: data.test,
  }
}

/** The older service has one record for the notification and for what it carries. */
export function fromOlderService(payload: unknown) {
  const { badge: count, alert: message, sound, title, ...additionalData } = Object(payload)
  return { count, message, sound, title, additionalData }
}
