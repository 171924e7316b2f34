import { askerOf, collectorOf } from './card/delegations'
import { type Operator, operatorOf } from './desk/desk'
import { type Account, customerOf } from './people/accounts'
import { kioskOf } from './restaurant/kiosks'
import { answerOnce } from './server/answered'
import { type Call, type Instance, Refusal, serve } from './server/registry'

/** Who may call a service, and what it gets to know of who does. */
type Callers = {
  /** Who is signed in, if somebody is. */
  anybody: Account | undefined
  customer: Account
  /** Whose card may get something: her own, or that of who lets somebody collect for her. */
  collector: Account
  /** Who stands at the till. */
  operator: Operator
  /** The name of a device that the shop has admitted. */
  kiosk: string
  /** Who runs this back end: the key of the run stands in the addresses that it prints. */
  shop: true
}
export type Role = keyof Callers

type Fields = Record<string, unknown>
type Texts = Partial<Record<string, string>>

const callers: { [R in Role]: (token: unknown, fields: Fields, to: Instance) => Callers[R] | undefined } = {
  anybody: (token, _, to) => customerOf(token, to),
  customer: (token, _, to) => customerOf(token, to),
  collector: (token, _, to) => collectorOf(token, to),
  operator: (token, _, to) => operatorOf(token, to),
  kiosk: (_, { deviceUuid }, to) => kioskOf(deviceUuid, to),
  shop: (_, { chiave }, to) => chiave === to.key || undefined,
}

const NOT_ALLOWED: Record<Role, string> = {
  anybody: '',
  customer: 'Accedi per continuare.',
  collector: 'Non riconosciamo questa card.',
  operator: 'Questa operazione è per chi sta alla cassa.',
  kiosk: 'Questo dispositivo non è un totem del negozio.',
  shop: 'Questa pagina è del negozio.',
}

function answer<R extends Role>(
  role: R,
  token: unknown,
  fields: Fields,
  to: Instance,
  { method }: Call,
  service: (who: Callers[R]) => unknown,
) {
  const work = () => {
    const who = callers[role](token, fields, to)
    if (!who && role !== 'anybody') throw new Refusal(NOT_ALLOWED[role], 403, null, 403)
    return service(who as Callers[R])
  }
  const { richiesta } = fields
  // A page that is opened changes nothing yet.
  return richiesta && method !== 'GET' ? answerOnce(String(richiesta), () => askerOf(token, to), to, work) : work()
}

/**
 * An older service. `fields` holds the first value with content of every key. A text is answered as it stands, anything
 * else as JSON; `refused` is the answer to who may not call it, or makes it of the fields.
 */
export function legacy<R extends Role>(
  name: string,
  role: R,
  service: (fields: Texts, to: Instance, who: Callers[R], call: Call) => unknown,
  refused?: string | object | ((fields: Texts) => unknown),
) {
  serve('legacy', name, (fields, to, call) => {
    const isRefused = refused !== undefined && role !== 'anybody' && !callers[role](fields.token, fields, to)
    const refusal = () => (typeof refused === 'function' ? refused(fields as Texts) : refused)
    return isRefused
      ? refusal()
      : answer(role, fields.token, fields, to, call, who => service(fields as Texts, to, who, call))
  })
}

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

/** A part of the path that changes has a name, "out/orders/:id", and comes as the last argument. */
export function api<R extends Role>(
  method: Method,
  path: string,
  role: R,
  service: (fields: Fields, to: Instance, who: Callers[R], path: Record<string, string>) => unknown,
) {
  serve(method, path, (fields, to, call, names) =>
    answer(role, fields.customerToken, fields, to, call, who => service(fields, to, who, names)),
  )
}
