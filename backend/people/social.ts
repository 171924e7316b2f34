import { parseJson } from '../../src/kernel/util'
import type { Instance } from '../server/registry'
import { seal, unseal } from '../server/seal'
import { customerForm } from '../shop/customerForm'
import { type Account, accounts, addAccount, isAt, sendPassword, setPassword, signedIn } from './accounts'
import { filledData } from './customerForm'
import type { Service } from './identities'

const { fields, settings } = customerForm
const REQUIRED: unknown[] = Object.values(fields)
  .filter(({ id, isMandatory }) => isMandatory && !isPassword(id))
  .map(({ id }) => id)

function isPassword(id: string | number) {
  return [settings.passwordFormFieldId, settings.passwordConfirmFormFieldId].some(one => one === id)
}

const NEWCOMER = 'nuovo cliente'

/** Signs in whom a service has named, or asks for what the shop still needs to know. */
export function socialAnswer(to: Instance, service: Service, person: Partial<Account>) {
  const living = accounts(to).filter(({ stato }) => stato !== 'eliminato')
  const known =
    living.find(one => one[service] && one[service] === person[service]) ?? living.find(one => isAt(one, person.email))
  if (!known) {
    // It comes back with her data, and must say then who she is, too.
    const additionalCustomerAttributes = {
      prova: seal(NEWCOMER, { [service]: person[service], email_provata: person.email }, to),
    }
    const loginInfo: object = { filledData: filledData(person, to), additionalCustomerAttributes }
    return { success: true, data: { customerHasToCompleteData: true, customerExists: false, loginInfo } }
  }
  // The service has proved whose address it is: somebody else may have registered with it, and know the password.
  if (known.stato) setPassword(known, sendPassword(to, known, 'email'))
  if (isAt(known, person.email)) known.email_provata = person.email
  Object.assign(known, { [service]: person[service], stato: undefined })
  const customerHasToCompleteData = filledData(known, to).some(({ id, value }) => !value && REQUIRED.includes(id))
  const loginInfo: unknown = customerHasToCompleteData ? { token: known.token } : signedIn(known)
  return { success: true, data: { customerHasToCompleteData, customerExists: true, loginInfo } }
}

const isSame = (one: Partial<Account>, other: Partial<Account>) =>
  (['facebook', 'apple', 'google'] as const).some(service => one[service] && one[service] === other[service])

/** Somebody new whom a service has named, and who is so once. She gets a password all the same, to sign in without it. */
export function addSocialCustomer(to: Instance, data: Partial<Account>, attributes = ''): Account | undefined {
  const identity = unseal<Partial<Account>>(NEWCOMER, Object(parseJson(attributes)).prova, to)
  if (!identity || accounts(to).some(one => one.stato !== 'eliminato' && isSame(one, identity))) return undefined
  const added = addAccount(to, { ...data, ...identity })
  setPassword(added, sendPassword(to, added, 'email'))
  return added
}
