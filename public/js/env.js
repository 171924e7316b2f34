// Where this build finds its servers. The service host answers this file itself; a deployment may replace it.
globalThis.LUMENPASS_ENV = {
  DEBUG_MODE: false,
  NOME_APP: 'lumenpass2015',
  NOME_APP_REMOTO: 'lumenpass2015.9',
  NOME_APP_REMOTO_DEV: 'lumenpass2015.9',
  NOME_APP_REMOTO_PROD: 'lumenpass2015.9',
  ROOT_APP_REMOTA: 'http://localhost:4100/zelto_3.0/area_clienti/mobile/lumenpass2015.9/morvik/',
  WEBSERVICE_ROOT: 'http://localhost:4100/app/webservice/',
  STAGING_HOST: 'http://localhost:4100',
  ZELTO_SERVER_BASE_URL: 'http://localhost:4100/zelto-server/public/api',
  ZELTO_SERVER_BASE_URL_DEBUG: 'http://localhost:4100/zelto-server/public/api',
  rewriteToHttps: false,
  TRUSTED_DOMAIN: '.localhost',
  WEB_DOMAIN: 'localhost:4100',
  GOOGLE_MAPS_URL: '',
  CARD_LINK_HOST: 'card.localhost:4100',
}
