/**
 * What a device gives the app. The packaged shell, the loader and the app are replaced at different times,
 * so these types only ever grow: no member is renamed or removed.
 */
export interface Host {
  /** Resolves when files, and the addresses under which pages read them, work. */
  ready: Promise<void>
  device: { uuid: string; platform: 'Android' | 'iOS'; model: string; manufacturer: string; version: string }
  files: Files
  secrets: Secrets
  browser: {
    /** The in-app browser: reports every address it starts to load, and its own closing. */
    open(url: string, options: string, on: { start(url: string): void; exit(): void }): BrowserWindow | null
  }
  online(): boolean
  /** The preferred language tag, such as "it" or "en-US". */
  language(): Promise<string>
  /** System browser, dialler, mail, maps. */
  openExternal(url: string): void
  closeKeyboard(): void
  hideSplash(): void
  exit(): void
  /** Returns a function that ends the subscription. */
  on<E extends keyof HostEvents>(event: E, handler: (data: HostEvents[E]) => void): () => void

  // What follows came later, or is not on every device: the app does without what is missing.
  /** Gives the address of a file, or JPEG data in base64; "" when the customer changes her mind. */
  camera?(options: { from: 'camera' | 'album'; as: 'path' | 'base64' }): Promise<string>
  /** Reads a barcode or a QR code. Closing the scanner is an answer too. */
  scanner?(): Promise<{ text: string; format: string; cancelled: boolean }>
  advertising?: {
    info(): Promise<{ limited: boolean; ios?: string; android?: string; permission: 'undetermined' | 'decided' }>
    /** Shows the system's question about tracking. */
    request(): Promise<'authorised' | 'refused'>
  }
  share?(what: { message: string; subject: string; url?: string }): Promise<void>
  /** On a device the next customer would else come in as the one before. */
  facebook?: Facebook & { logout(): Promise<unknown> }
  apple?: {
    /** Scope 0 asks for the name, 1 for the e-mail address. A failure may have a `localizedDescription`. */
    signin(options: { requestedScopes: (0 | 1)[] }): Promise<AppleAnswer>
  }
  /** Hands a file to another app; rejects when none can show it. */
  openFile?(path: string, type: string): Promise<void>
  /** The system's settings: the named page, or that of this app. */
  openSettings?(area?: string): void
  /** Leaves a folder out of the device's backups. */
  excludeFromBackup?(path: string): Promise<void>
  analytics?: { logEvent(name: string, params: Record<string, unknown>): void }
  push?: PushService
  /** Opens a TCP connection to a device that stands in the shop. Rejects with an `Error` that says why. */
  connect?(
    to: { host: string; port: number },
    on: { data(bytes: Uint8Array): void; error(error: Error): void },
  ): Promise<Connection>
  /** Of older printers. A device is named by its address, "00:11:22:33:44:55". */
  bluetooth?: {
    connect(device: string, services: string[]): Promise<void>
    write(device: string, bytes: Uint8Array): Promise<void>
  }
  /** The desktop program that a kiosk runs in. */
  kiosk?: {
    getConfig(): { fullscreen?: number; debug?: number }
    /** Ends the desktop behind the kiosk, or brings it back, with or without the user's own start programs. */
    desktopShell(action: 'stop' | 'start' | 'userinit'): void
    /** Ends the kiosk. */
    close(): void
    openDevTools(): void
    /** Prints with the driver of the kiosk. Rejects with a `PrintError`. */
    print(printer: 'usb' | { host: string; port: number }, steps: PrintStep[]): Promise<void>
  }
}

export interface Connection {
  /** Resolves when the bytes are on their way. */
  write(bytes: Uint8Array): Promise<void>
  /** Nothing more will be written; what the device still says arrives. */
  end(): void
  close(): void
}

/** What a receipt printer can be told, one after the other. Sizes count from 1. */
export type PrintStep =
  | { do: 'reverse'; on: 0 | 1 }
  | { do: 'align'; to: 'ct' | 'lt' | 'rt' }
  | { do: 'size'; width: number; height: number }
  | { do: 'text'; text: string }
  | { do: 'qrImage'; text: string }
  | { do: 'cut' }

/** "device": it could not be opened. "print": it has failed in the middle of the receipt. */
export type PrintError = Error & { code: 'device' | 'print' }

/** A person's account at Facebook. */
export interface Facebook {
  /** Whether she lets the app know who she is. */
  status(): Promise<FacebookStatus>
  /** Asks her. What she said is in the status afterwards. */
  login(permissions: string[]): Promise<unknown>
  /** `fields` are names with commas between them. */
  profile(userID: string, fields: string): Promise<FacebookProfile>
  /** Resolves once she has shared the address. */
  share(url: string): Promise<unknown>
  /** iPhones count nobody without it. */
  setAdvertiserTrackingEnabled?(isAllowed: boolean): Promise<unknown>
}

/** `accessToken` proves to a server who she is. */
export type FacebookStatus = { status: string; authResponse?: { userID: string; accessToken?: string } | null }

/** Facebook leaves out what the person has not given, or keeps to herself. */
export type FacebookProfile = {
  id: string
  email?: string
  first_name?: string
  last_name?: string
  gender?: string
}

/** Apple tells the name and the address the first time only. */
export type AppleAnswer = {
  user: string
  email?: string
  fullName?: { givenName?: string; familyName?: string; [part: string]: unknown }
  identityToken?: string
  authorizationCode?: string
  state?: string
}

/** Brings what the shop sends to this device. Phones have one of three services. */
export interface PushService {
  /** "huawei" has no word for what is allowed: who gets a token is. "older" hands over its own kind of record. */
  kind: 'usual' | 'huawei' | 'older'
  /**
   * Asks for the device's token, which comes as `pushToken`, now and whenever there is a new one. An iPhone is asked to
   * allow texts, sounds and badges, and loses its badge. Rejects with a record that says why.
   */
  register(options: { senderId?: string; icon?: string; iconColor?: string }): Promise<void>
  /** Whether the user lets the app show notifications. Rejects when the device cannot tell. */
  isAllowed(): Promise<boolean>
  /** Shows the system's question about notifications, where it has one. */
  askUser?(): Promise<unknown>
  /** Shows the maker's question whether the app may go on in the background; the device keeps the answer. */
  askForBackground?(question: { title: string; text: string; confirm: string; cancel: string }): void
  /** Takes this app's notifications out of the phone's list. */
  clear(): void
}

export type HostEvents = {
  back: undefined
  /** Null when the service gives none. */
  pushToken: string | null
  /** Something was sent while the app is in front, or tapped in the phone's list. It waits until somebody listens. */
  push: unknown
  resume: undefined
  rotate: undefined
  keyboardWillShow: { keyboardHeight: number }
  keyboardWillHide: undefined
}

export interface BrowserWindow {
  close(): void
}

/**
 * Paths are relative to the device's storage, with "/" between names: ".tarvello/cards.json". Folders on the way to a
 * written file are made. Every refused path, missing file and failed write rejects with a `FileError`.
 */
export interface Files {
  read(path: string): Promise<string>
  /** Whole or not at all: a reader, or the next start, sees the old content or the new, never half. */
  write(path: string, data: string | Blob): Promise<void>
  append(path: string, text: string): Promise<void>
  exists(path: string): Promise<boolean>
  /** Names of the files and folders directly inside a folder. */
  list(folder: string): Promise<string[]>
  makeFolder(path: string): Promise<void>
  /** Replaces an existing target file. */
  move(from: string, to: string): Promise<void>
  copy(from: string, to: string): Promise<void>
  /** A file, or a folder with everything inside. */
  remove(path: string): Promise<void>
  /** The address under which the page may load a file or, with a "/" at the end, a folder's files. */
  url(path: string): string
  download(url: string, path: string, options?: TransferOptions): Promise<void>
  /** Posts the file as the form field "file". */
  upload(path: string, url: string, options?: TransferOptions & { type?: string }): Promise<UploadResult>
  /** The names inside a zip archive, after every entry has been read through; rejects when it is none or broken. */
  testArchive(path: string): Promise<string[]>
  /** `last` names the entry that is written once all others are on the device. */
  unzip(archive: string, folder: string, last?: string): Promise<void>
  /** Copies a folder of the app package, as it was installed from the store. */
  copyPackage(folder: string, to: string, last?: string): Promise<void>
}

export type TransferOptions = { progress?(loaded: number, total?: number): void; signal?: AbortSignal }
export type UploadResult = { status: number; response: string; bytesSent: number }

/** "missing": no such file or source; "connection": no answer; "aborted"; "refused": unsafe path or failed write. */
export type FileError = Error & { code: 'missing' | 'connection' | 'aborted' | 'refused'; status?: number }

/** Protects texts at rest with a key that never leaves the device. */
export interface Secrets {
  protect(text: string): Promise<string>
  /** Rejects when the text was not protected on this device. */
  reveal(protectedText: string): Promise<string>
}

/** What the packaged shell hands to the loader and the app, as `window.shell`. */
export interface Shell {
  NOME_APP: string
  NOME_APP_REMOTO: string
  CUSTOM_URL_SCHEME: string
  AREA_CLIENTI: string
  NOME_NEGOZIO: string
  PID: string
  ANDROID_PUSH_SENDER_ID: string
  /** The seed of the wallet file; null in a build that holds the cards of several shops. */
  seed: string | null
  /** The scheme link that opened the app, without its scheme; "" when none did. */
  link: string
  /** While true, the back button ends the app. */
  backEnabled: boolean
  /** Set by the first home page; the loader's watchdog waits for it. */
  loadComplete: boolean
  /** The main page's query for the app, written by the loader. */
  mainAction: string
  /** Set by the loader when it runs: the shell replaces content whose loader never does. */
  INIT_FILE_LOADED: boolean
  /** Shows the row "connessione assente", whose button installs the content again. */
  showNoConnection(): void
}

declare global {
  interface Window {
    host?: Host
    shell?: Shell
    handleOpenURL?(url: string): void
  }
}
