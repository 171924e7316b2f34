import type { FacebookProfile } from '../../host/types'
import type { Instance } from '../server/registry'
import { seal, unseal } from '../server/seal'
import { IDENTITIES } from '../shop/identities'
import { refusePin } from './pins'

/** The services that tell who somebody is. Under each name an account has her id there. */
const SERVICES = ['facebook', 'apple', 'google'] as const
export type Service = (typeof SERVICES)[number]
export const serviceOf = (name: string) => SERVICES.find(one => one === name)
export type Identity = Pick<FacebookProfile, 'id'> & Partial<FacebookProfile>

const purposeOf = (service: Service) => `identità ${service}`

/** Plays such a service: what an app gets from it once somebody is signed in there. */
export const proofOf = (service: Service, person: Identity, to: Instance) => seal(purposeOf(service), person, to)

/** Asks the service whose proof this is: nobody else's word counts. */
export const personOf = (service: Service, proof: unknown, to: Instance) =>
  unseal<Identity>(purposeOf(service), proof, to)

/** Who has typed this name and this password at such a service. */
export function identityOf(name = '', password = '', to: Instance): Identity | undefined {
  const found = IDENTITIES.find(one => one.name === name.trim().toLowerCase())
  return found && !refusePin(found, found.password === password, 'rete', to) ? found.person : undefined
}
