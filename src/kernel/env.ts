import type { AppleAnswer } from '../../host/types'

/** The constants of a build: js/env.js, a file of its own beside the program, so that a finished build can be moved. */
export interface Env {
  DEBUG_MODE: boolean
  NOME_APP: string
  NOME_APP_REMOTO: string
  NOME_APP_REMOTO_DEV: string
  NOME_APP_REMOTO_PROD: string
  ROOT_APP_REMOTA: string
  WEBSERVICE_ROOT: string
  /** The older services that know a customer's friends. */
  FRIENDS_ROOT: string
  /** Where developers get content from that is not released yet. */
  STAGING_HOST: string
  ZELTO_SERVER_BASE_URL: string
  ZELTO_SERVER_BASE_URL_DEBUG: string
  rewriteToHttps: boolean
  /** The script of the tracking pixel, and the root of the service that takes the same events from the app. */
  PIXEL_URL: string
  GRAPH_URL: string
  /** Signs people in with Facebook where no device does. */
  FACEBOOK_SDK_URL: string
  /** Who signs in with Apple where no device tells; nobody without it. */
  APPLE_TEST_ANSWER: AppleAnswer | null
  /** The domain, with its leading point, that the host of a JSON API override must end with. */
  TRUSTED_DOMAIN: string
  /** Each shop's web version is served as its customer area, a point and this domain. */
  WEB_DOMAIN: string
  GOOGLE_MAPS_URL: string
  /** Finds the place of an address without the maps themselves. */
  GEOCODE_URL: string
  /** Map pictures, with the places {z}, {x}, {y} and, if need be, {s} for a sub-domain. */
  MAP_TILES_URL: string
  /** The maps service that iPhones open with its own app; it takes a destination in `daddr`. */
  IOS_MAPS_URL: string
  /** Where the maker's name on a map leads. */
  MAKER_URL: string
  /** Shows the PDF whose address it gets as "url", where no app of the device can; without it the browser shows the PDF. */
  PDF_VIEWER_URL: string
  /** The host in the link that a card's QR code holds. */
  CARD_LINK_HOST: string
  /** Where Google asks who somebody is, the app's id there, and the service of ours that hears the answer. */
  GOOGLE_LOGIN_URL: string
  GOOGLE_CLIENT_ID: string
  GOOGLE_REDIRECT_URL: string
  /** The sender of the push service that Android phones have. */
  GOOGLE_PROJECT_ID: string
}

declare global {
  var LUMENPASS_ENV: Env | undefined
}

const local: Env = {
  DEBUG_MODE: false,
  NOME_APP: 'lumenpass2015',
  NOME_APP_REMOTO: 'lumenpass2015.9',
  NOME_APP_REMOTO_DEV: 'lumenpass2015.9',
  NOME_APP_REMOTO_PROD: 'lumenpass2015.9',
  ROOT_APP_REMOTA: 'http://localhost/zelto_3.0/area_clienti/mobile/lumenpass2015.9/morvik/',
  WEBSERVICE_ROOT: 'http://localhost/app/webservice/',
  FRIENDS_ROOT: 'http://localhost/app/servizi/',
  STAGING_HOST: 'http://localhost',
  ZELTO_SERVER_BASE_URL: 'http://localhost/zelto-server/public/api',
  ZELTO_SERVER_BASE_URL_DEBUG: 'http://localhost/zelto-server/public/api',
  rewriteToHttps: false,
  PIXEL_URL: 'https://connect.facebook.net/en_US/fbevents.js',
  GRAPH_URL: 'https://graph.facebook.com/',
  FACEBOOK_SDK_URL: 'https://connect.facebook.net/en_US/sdk.js',
  APPLE_TEST_ANSWER: null,
  TRUSTED_DOMAIN: '.localhost',
  WEB_DOMAIN: 'localhost',
  GOOGLE_MAPS_URL: '',
  GEOCODE_URL: 'https://maps.googleapis.com/maps/api/geocode/json',
  MAP_TILES_URL: '',
  IOS_MAPS_URL: 'http://maps.apple.com/',
  MAKER_URL: 'https://morvik.example/',
  PDF_VIEWER_URL: '',
  CARD_LINK_HOST: 'card.localhost',
  GOOGLE_LOGIN_URL: 'https://accounts.google.com/o/oauth2/v2/auth',
  GOOGLE_CLIENT_ID: '',
  GOOGLE_REDIRECT_URL: 'https://localhost/app/webservice/postGoogleCustomer.php',
  GOOGLE_PROJECT_ID: '',
}

const SERVERS = [
  'ZELTO_SERVER_BASE_URL_DEBUG',
  'ZELTO_SERVER_BASE_URL',
  'WEBSERVICE_ROOT',
  'FRIENDS_ROOT',
  'ROOT_APP_REMOTA',
] as const

/** In a browser the page may only talk to secure servers. */
export function prepareEnv(source: Env, isApp: boolean): Env {
  const env = { ...source }
  if (!isApp && env.rewriteToHttps) for (const key of SERVERS) env[key] = env[key].replace('http:', 'https:')
  return env
}

export const env = prepareEnv({ ...local, ...globalThis.LUMENPASS_ENV }, typeof window !== 'undefined' && !!window.host)
