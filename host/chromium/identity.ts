import type { AppleAnswer, Host } from '../types'
import type { DeviceControls, Identity } from './types'

const question = (service: string, name?: string) => confirm(`Vuoi continuare con ${service} come ${name}?`)

export const facebookControls: DeviceControls['facebook'] = {
  person: {
    id: '10158',
    email: 'chiara.rinaldi@example.com',
    first_name: 'Chiara',
    last_name: 'Rinaldi',
    gender: 'female',
  },
  agrees: () => question('Facebook', facebookControls.person.first_name),
  connected: false,
  fails: false,
}

/** What such a service gives an app to prove who is here. Without an address of the run's it proves nothing. */
async function proofOf(servizio: string, person: object): Promise<string> {
  if (!window.IDENTITIES) return ''
  const fields = new URLSearchParams({ servizio, dati: JSON.stringify(person) })
  return (await (await fetch(`${window.IDENTITIES}&${fields}`)).json()).accessToken
}

const reach = ({ fails }: Identity<unknown>) => {
  if (fails) throw new Error('no connection')
}

export const facebookAccount: NonNullable<Host['facebook']> = {
  async status() {
    reach(facebookControls)
    const { connected, person } = facebookControls
    if (!connected) return { status: 'unknown' }
    const accessToken = await proofOf('facebook', person)
    return { status: 'connected', authResponse: { userID: person.id, accessToken } }
  },
  async login() {
    reach(facebookControls)
    facebookControls.connected ||= facebookControls.agrees()
    if (!facebookControls.connected) throw new Error('User cancelled.')
  },
  async profile(userID) {
    reach(facebookControls)
    if (!facebookControls.connected || userID !== facebookControls.person.id) throw new Error('not connected')
    return { ...facebookControls.person }
  },
  async logout() {
    reach(facebookControls)
    facebookControls.connected = false
  },
  async share(url) {
    reach(facebookControls)
    if (!confirm(`Condividere ${url} su Facebook?`)) throw new Error('cancelled')
  },
}

export const appleControls: DeviceControls['apple'] = {
  person: {
    user: '001872.5d1f.0915',
    email: 'chiara.rinaldi@example.com',
    fullName: { givenName: 'Chiara', familyName: 'Rinaldi' },
    authorizationCode: 'code',
    state: '',
  },
  agrees: () => question('Apple', appleControls.person.fullName?.givenName),
  fails: false,
}

export const appleAccount: NonNullable<Host['apple']> = {
  async signin(): Promise<AppleAnswer> {
    if (appleControls.fails) throw {}
    if (!appleControls.agrees())
      throw { localizedDescription: 'Accesso annullato. (com.apple.AuthenticationServices.AuthorizationError 1001.)' }
    const { user: id, email } = appleControls.person
    return { ...appleControls.person, identityToken: await proofOf('apple', { id, email }) }
  },
}
