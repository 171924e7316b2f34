import type { AppleAnswer, FacebookProfile, Host, HostEvents, PushService } from '../types'

/** An account that the user has at a service which tells apps who somebody is. */
export interface Identity<Person> {
  person: Person
  /** What the user says when the service asks. Asks, unless replaced. */
  agrees(): boolean
  /** The service does not answer. */
  fails: boolean
}

/** What a push service hands to the app. */
export type Notice = { title?: string; message?: string; additionalData?: Record<string, unknown> }

/** What a developer or a test plays on the device from outside, as `window.device`. */
export interface DeviceControls {
  /** Kept for the next starts. */
  record: Host['device']
  online: boolean
  language: string
  /** What the app asked of the device and no page can see, oldest first. */
  calls: { name: keyof Host; url?: string }[]
  /** Plays the scanner: the code's text, null when the user closes it, an error when it fails. Asks, unless replaced. */
  scan(): string | { text: string; format: string } | null
  advertising: { limited: boolean; ios?: string; android?: string; permission: 'undetermined' | 'decided' }
  /** What the user says when the system asks about tracking. */
  allowsTracking: boolean
  /** Who has agreed once is `connected`, and not asked again. */
  facebook: Identity<FacebookProfile> & { connected: boolean }
  /** On an iPhone only. */
  apple: Identity<AppleAnswer>
  push: {
    kind: PushService['kind']
    allowed: boolean
    /** The service does not answer. */
    fails: boolean
    /** The phone's list of notifications, the latest first: what came while the app was not in front. */
    readonly list: Notice[]
    /** Taps the one at this place. One that starts the app stands in the address, as "?push=". */
    tap(place?: number): void
  }
  /** Whether there is an app for every file. */
  opensFiles: boolean
  fire<E extends keyof HostEvents>(event: E, ...data: HostEvents[E] extends undefined ? [] : [HostEvents[E]]): void
  /** A link with the app's own scheme, followed outside. One that starts the app stands in the address, as "?link=". */
  openLink(url: string): void
}

declare global {
  interface Window {
    /** Where the demo's phone gets the proof of who is signed in on it. */
    IDENTITIES?: string
    device?: DeviceControls
  }
}
