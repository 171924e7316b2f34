// What pages may use: the ones of the app, and those that the server adds later. Names are only ever added.

export {
  cardAppartieneACommerciante,
  cardLink,
  estraiCodiceCardDaQrcode,
  isCardLink,
  login_card_barcode,
  openActivation,
  resolveCardLink,
} from './account/card'
export { handleGoogleLogin, type SocialAnswer, socialSignIn } from './account/google'
export { set_img_thumb } from './account/photo'
export * from './account/record'
export { SALVA_CARD, SALVA_DATI, updateLocalLoginData, updateLocalLoginDataFromRemote } from './account/record'
export { dati_cliente, dati_cliente_online, updateCustomerDataIfPossible } from './account/refresh'
export * from './account/signIn'
export {
  controllo_login,
  handleExpiredConsent,
  login,
  login_card,
  login_differita,
  login_fun,
  login_fun_card,
  login_manuale,
  type SignInFields,
} from './account/signIn'
export { logout } from './account/signOut'
export { CustomerSummary } from './account/summary'
export * from './content/flyer'
export * from './content/gallery'
export { carica_guida_introduttiva } from './content/guide'
export * from './content/offline'
export * from './content/pdf'
export * from './content/stores'
export * from './content/whatsapp'
export * from './home/tiles'
export { type Azione, run } from './kernel/actions'
export * from './kernel/areas'
export * from './kernel/browserFlow'
export * from './kernel/device'
export {
  handleException,
  htmlAlert,
  htmlAlertClose,
  ialert,
  iconfirm,
  iconfirmPromise,
  iprompt,
  nessunServizio,
  showErrorMessageFromServer,
} from './kernel/dialogs'
export * from './kernel/enums'
export { env } from './kernel/env'
export { DOMErrorHandler, fail, log_send } from './kernel/errorLog'
export * from './kernel/files'
export * from './kernel/format'
export * from './kernel/geo'
export * from './kernel/guard'
export { host } from './kernel/host'
export { asincrono, makeAjaxRequest, nocache, sincrono } from './kernel/http'
export * from './kernel/identity'
export * from './kernel/jsonApi'
export * from './kernel/legacy'
export { getGoogleMapAPI } from './kernel/maps'
export { clean, Markup, plainText } from './kernel/markup'
export * from './kernel/metrics'
export * from './kernel/progress'
export * from './kernel/query'
export { on } from './kernel/signals'
export { state } from './kernel/state'
export * from './kernel/storage'
export * from './kernel/texts'
export type * from './kernel/types'
export * from './kernel/util'
export * from './kiosk/runtime'
export { openCustomerDataPage } from './main/actions'
export { lumeninit_loaded } from './main/start'
export * from './modals/codes'
export * from './modals/input'
export * from './modals/options'
export * from './nav/bar'
export { layer_opaco_hide, layer_opaco_show } from './nav/dimmer'
export * from './nav/fields'
export { kept } from './nav/kept'
export { ModalView, PopupModalView } from './nav/modal'
export * from './nav/open'
export { Page } from './nav/page'
export * from './nav/pages'
export { Area } from './nav/places'
export { ancora_j, scrollInTime, scrollToTop } from './nav/scroll'
export { overlayHide, overlayShow } from './nav/sheet'
export { NavigationService, resetCronologia } from './nav/stack'
export { slide_view } from './nav/transition'
export { field, View } from './nav/view'
export { dialog, hideFullScreenLoader, initOnBeforeUnload, showFullScreenLoader } from './nav/wait'
export * from './notifications/badge'
export { richiesta_scarica_app } from './start/download'
export {
  hideFilterOnCurrentPage,
  hideSharingOnCurrentPage,
  resetAllergenFilters,
  setAllergenFilterCallback,
  showFilterOnCurrentPage,
  unbindAllergenFilterCallback,
} from './start/filter'
export * from './start/language'
export { handleOpenURL, haveToOpenDeepLinkOnWebPlatform, openDeepLinkOnWebPlatform } from './start/links'
export { slide_toggle } from './start/manualUpdate'
export { apri_sharing } from './start/share'
export * from './start/splash'
export * from './start/splash'
export { FacebookEventsService } from './start/tracking'
export * from './widgets/anchorTabs'
export * from './widgets/carousel'
export { Carousel } from './widgets/carousel'
export * from './widgets/map'
export * from './widgets/pagedList'
export * from './widgets/simpleTabs'
export * from './widgets/swipeTabs'
export * from './widgets/titles'
export * from './widgets/viewer'
