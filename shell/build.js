// What makes this package the app of one shop, beside the look in index.html and img. Every build has its own copy.
globalThis.BUILD = {
  NOME_APP: 'tarvello',
  NOME_APP_REMOTO: 'lumenpass2015.9',
  CUSTOM_URL_SCHEME: 'tarvello',
  AREA_CLIENTI: 'tarvello',
  NOME_NEGOZIO: 'TARVELLO',
  PID: '27',
  ANDROID_PUSH_SENDER_ID: '100000000000',
  BUILD_DATE_TIME: '2027-01-01T00:00:00',
  SERVICE_HOST: 'http://localhost:4100',
  DEBUG_MODE: false,
}
