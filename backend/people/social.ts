import type { SocialAnswer } from '../../src/access/social'
import type { Instance } from '../server/registry'
import { customerForm } from '../shop/customerForm'
import { type Account, accounts, addAccount, renewPassword, signedIn } from './accounts'
import { filledData } from './customerForm'

/** The services that tell who somebody is. Under each name an account has her id there. */
type Service = 'facebook' | 'apple' | 'google'

const { fields, settings } = customerForm
const REQUIRED = Object.values(fields)
  .filter(({ id, isMandatory }) => isMandatory && !isPassword(id))
  .map(({ id }) => id)

function isPassword(id: string | number) {
  return [settings.passwordFormFieldId, settings.passwordConfirmFormFieldId].includes(id)
}

/** Signs in whom a service has named, or asks for what the shop still needs to know. */
export function socialAnswer(to: Instance, service: Service, person: Partial<Account>): SocialAnswer {
  const living = accounts(to).filter(({ stato }) => stato !== 'eliminato')
  const known =
    living.find(one => one[service] && one[service] === person[service]) ??
    living.find(one => person.email && one.email === person.email)
  if (!known) {
    const additionalCustomerAttributes = { [service]: person[service] }
    const loginInfo = { filledData: filledData(person, to), additionalCustomerAttributes }
    return { success: true, data: { customerHasToCompleteData: true, customerExists: false, loginInfo } }
  }
  // The service has proved whose address it is.
  Object.assign(known, { [service]: person[service], stato: undefined })
  const customerHasToCompleteData = filledData(known, to).some(({ id, value }) => !value && REQUIRED.includes(id))
  const loginInfo = customerHasToCompleteData ? { token: known.token } : (signedIn(known) as Account)
  return { success: true, data: { customerHasToCompleteData, customerExists: true, loginInfo } }
}

/** Somebody new whom a service has named. She gets a password all the same, to sign in without it. */
export function addSocialCustomer(to: Instance, data: Partial<Account>, attributes = '{}'): Account {
  const { facebook, apple, google } = JSON.parse(attributes) as Partial<Account>
  const added = addAccount(to, { ...data, facebook, apple, google })
  renewPassword(to, added, 'email')
  return added
}
