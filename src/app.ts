// What pages may use: the ones of the app, and those that the server adds later. Names are only ever added.

export { startAppleSignIn } from './access/apple'
export { CardRegistration, isMarket } from './access/cardRequest'
export { CardIntro, CardSignIn, hasLetterCards, ScanCard } from './access/cardSignIn'
export { register, registerForCard, resendConfirmation } from './access/changes'
export { ConfirmationNotice } from './access/confirmation'
export {
  type FacebookCustomer,
  fbCompleteLogin,
  fbInit,
  needsBirthday,
  prepareFacebook,
  share,
} from './access/facebook'
export { handleGoogleLogin, startGoogleLogin } from './access/google'
export { goOn, readNewAccount, register_fail, register_success } from './access/registration'
export {
  CARD_REFUSALS,
  login,
  login_card,
  login_card_barcode,
  refuse,
  typedCard,
} from './access/signInForms'
export { type LoginInfo, readSocialAnswer } from './access/social'
export { SelforderChangeAddressModal } from './address/changeAddress'
export { SelforderGetDeliveryAddressController } from './address/getAddress'
export { SelforderInsertAddressModal } from './address/insertAddress'
export { SelforderPickPointOnMapModal } from './address/mapPicker'
export { findNearest, NearestButton, type Placed } from './address/nearest'
export type { DeliveryAddress, Destination } from './address/records'
export { SelforderSelectDestinationModal } from './address/selectDestination'
export { DestinationService, MapsService } from './address/services'
export {
  type Adding,
  attributi_associa_prodotto,
  attributi_show,
  carrello_canc,
  carrello_hide,
  carrello_qnt,
  carrello_show,
  cartReady,
  emptyPhoneCart,
  SALVA_CARRELLO,
  vetrina_inline_remove,
  vetrina_ordina,
  type Ware,
} from './basket/cart'
export {
  checkTempoMinimoAttesa,
  ecommerce_check_orario,
  ecommerceCheckSpesaMinima,
  ecommerceShowSpesaMinimaAlert,
} from './basket/checks'
export {
  asksForTime,
  boxOf,
  CASH,
  type CartCoupon,
  COURIER,
  cardDiscount,
  choices,
  chosenCoupon,
  couponDiscount,
  courierCost,
  courierName,
  type DeliveryMethod,
  deliveryCost,
  euro,
  forcedStore,
  getCurrentCartStores,
  isAddressComplete,
  type KnownAddress,
  offeredPayments,
  type Payment,
  PICKUP,
  PREPAID,
  paymentCost,
  paymentName,
  readCoupons,
  readSlots,
  rememberedStore,
  rememberStore,
  storeById,
  storeOptions,
  totalsOf,
} from './basket/choices'
export { chosenIn, goodsOf, hasAttributes, type Line, linePrice, toSend } from './basket/lines'
export { completa_ordine } from './basket/sending'
export { atStep, goToStep, type Step, setFooter, steps } from './basket/steps'
export { checkZone } from './basket/zones'
export { AmountField, isEnough, newAmount, readAmount } from './card/amount'
export { activateCard, requestRenewal, richiedi_card } from './card/changes'
export { friendsPage } from './card/friends'
export { MovementRow } from './card/movementRow'
export {
  downloadOperatorMovements,
  downloadTransactions,
  loadTransactions,
  type Movement,
  movementKind,
  movementsOf,
  type OperatorMovements,
  operatorMovementKind,
} from './card/movements'
export { CommunityTabs, MovementsPage } from './card/movementsPage'
export { type CardHolder, CardSummary, CustomerSummary } from './card/summary'
export { fullAddress } from './cart/address'
export { addressFields, readAction } from './cart/answers'
export { hideSelfOrderCart, openSelforderCheckoutPage } from './cart/footer'
export { cartRecord } from './cart/record'
export { CartService, changeCart } from './cart/service'
export type {
  ActionRecord,
  Address,
  CatalogueCategory,
  CatalogueProduct,
  Id,
  ItemDetails,
  MandatoryVariation,
  Product,
  Showcase,
} from './cart/types'
export { isFilteredOut, offerAllergens, openAllergenFilter } from './catalogue/allergens'
export { readShowcase } from './catalogue/answers'
export { CategoryRow, SelforderCategoryListModal } from './catalogue/categoryList'
export { DishCard, isSoldOut, RecommendedDish } from './catalogue/dishCard'
export { SelforderCategoryDishesList } from './catalogue/dishesList'
export { DishSection, isFound } from './catalogue/dishSection'
export { SelforderProductDetailModal } from './catalogue/productDetail'
export { VariationGroupController } from './catalogue/variationGroups'
export { SelforderCheckoutModal } from './checkout/checkout'
export { SelectCouponProductModal, SelforderCouponProductController } from './checkout/couponProduct'
export { PickDeliveryMethodPopupModal } from './checkout/deliveryMethods'
export {
  InsertCoversNumberModal,
  SelforderCustomerCashInfoModal,
  SelforderEditPrepaidAmountModal,
} from './checkout/numbers'
export { OneTimeOfferDetailModal } from './checkout/oneTimeOffer'
export { SelforderCategoriesMenuComposer } from './composed/categoriesMenu'
export { DishComposerController } from './composed/dishComposer'
export { SelforderComposedMenuDetailModal } from './composed/lineDetail'
export { SelforderMenuComposerModal } from './composed/menuComposer'
export { SelforderMenuSummaryModal, SelforderMultipleChoicesMenuController } from './composed/multipleMenu'
export { SelforderDishTastesSelector } from './composed/tastes'
export { burningPage } from './coupons/burning'
export { OutsideCoupon } from './coupons/cards'
export {
  type AvailableCoupon,
  getCoupon,
  openElsewhere,
  openOwn,
  useCoupon,
  useElsewhere,
  type Way,
} from './coupons/changes'
export { InsertFriendReferralCodeModal, ReedemCouponViaCodeModal } from './coupons/codes'
export { CouponFront, CouponPage, OfferPage } from './coupons/couponPage'
export { addToList, dropFromList, keepSeen, perhapsUsed, seenBefore } from './coupons/kept'
export { CouponLists, type CouponTab, offerRow, ownTabs, usedTab } from './coupons/lists'
export { CouponPrice, Ribbon } from './coupons/offer'
export { type OldCoupon, oldPrice, readOldCoupons } from './coupons/old'
export { OwnCouponPage, TillCode } from './coupons/ownCoupon'
export {
  askForOperator,
  codeFor,
  mayPush,
  needsSignIn,
  signInFirst,
} from './coupons/steps'
export {
  type Coupon,
  type CouponDetail,
  type OwnCoupon,
  type OwnCouponDetail,
  readCoupon,
  readCouponDetail,
  readOwnCoupon,
  readOwnCouponDetail,
} from './coupons/types'
export { collectReceipt, donateCredit, forCard, type Gift, transferCredit } from './credit/changes'
export { BALANCES, type Balances, CreditPage } from './credit/creditPage'
export {
  cardAppartieneACommerciante,
  cardLink,
  cardLinkOf,
  estraiCodiceCardDaQrcode,
  isCardLink,
  resolveCardLink,
} from './customer/cardLink'
export { logout } from './customer/logout'
export { chat_immagine_cliente, headerPhoto, keptCardPicture, set_img_thumb } from './customer/photo'
export {
  hasAskedForCard,
  PENDING_REGISTRATION,
  readRecord,
  SALVA_CARD,
  SALVA_DATI,
  unsetCustomer,
  updateLocalLoginData,
  updateLocalLoginDataFromRemote,
} from './customer/record'
export { dati_cliente, dati_cliente_online, updateCustomerDataIfPossible } from './customer/refresh'
export { hasCustomerForm } from './customer/shopForm'
export {
  controllo_login,
  handleExpiredConsent,
  login_differita,
  login_fun,
  login_fun_card,
  login_fun_text,
  login_manuale,
  mustEnterPin,
  mustRenewConsents,
  mustSignIn,
  tellSaved,
} from './customer/signIn'
export { add_card_vecchia_versione_lite, login_locale } from './customer/signInAtStart'
export { forgetCustomer } from './customer/signOut'
export { effettuaTransazione } from './desk/changes'
export {
  CustomerCard,
  dati_cliente_da_cod_carta,
  inserisciPin_hide,
  mostraSaldo_click,
  pinCliente_check,
} from './desk/customerCard'
export { DeskPage } from './desk/deskPage'
export { methodsPage } from './desk/methods'
export {
  effettuaTransazione_controllaErrori,
  OPERATIONS,
  type OperationAnswer,
  PAYMENTS,
  type Parameters,
  readOperation,
  refuseText,
  withoutAsker,
} from './desk/operation'
export { callbackErroreInternet, checkPin, PinForm } from './desk/pin'
export { controllaCardDaAttivare, controllaCardPerTransazione, openNext } from './desk/search'
export { homeLogo, logoBox } from './home/logo'
export { carica_home } from './home/open'
export { keepSliderRoom, offlineContent, readSlider, sliderOf, sliderRoom } from './home/slider'
export { type CentralButton, centralButtons, columns, isMetro, tilePicture, tileSize } from './home/tiles'
export { articoli_ordina } from './info/articles'
export { Downloading, scarica_volantino } from './info/flyer'
export { gallery_name2text, loadGallery, photosOf, webservice_gallery } from './info/gallery'
export { carica_guida_introduttiva, nascondi_guida_introduttiva } from './info/guide'
export { dati_offline, ottieni_articoli, webservice_load } from './info/offline'
export { apri_pdf } from './info/pdf'
export { immagini_offline } from './info/pictures'
export { reminder_rate_app, reminder_rate_app_check } from './info/rate'
export { type Evento, readEvento } from './info/records'
export { apri_sharing } from './info/share'
export { clean_address, locatorStores, storeAddress, storeDestination, storeTown } from './info/stores'
export { apriWhatsapp } from './info/whatsapp'
export { apri_store, richiesta_scarica_app, slide_toggle_scarica_app } from './install/download'
export { aggiornamento_app_exec_index, check_data_ultimo_aggiornamento, slide_toggle } from './install/manualUpdate'
export { update_lumenpass_version } from './install/silentUpdate'
export { run } from './kernel/actions'
export { apri_ext, browser, openBrowser, siteAddress } from './kernel/browserFlow'
export {
  getAdvertisingId,
  leggi_barcode,
  pushSuffix,
  rullino_foto,
  scatta_foto,
  sendAdvertisingId,
} from './kernel/device'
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
  unexpectedAnswer,
} from './kernel/dialogs'
export {
  BookingTimeSlotRuleType,
  CART_TYPE,
  CartType,
  CheckoutError,
  CouponProductChoice,
  CustomFieldsType,
  MenuType,
  OrderStatus,
  OtoPromoType,
  OtoQuantityAddToCartType,
  PopupPosition,
  ProductStyle,
  SelforderCatalogStyle,
  StoreGroupsStyle,
  VariationStatus,
  VariationType,
  ZeltoServerError,
} from './kernel/enums'
export { env } from './kernel/env'
export { DOMErrorHandler, fail, log_send } from './kernel/errorLog'
export {
  backup_path,
  basename,
  checkname,
  file_append,
  file_cancella,
  file_conta,
  file_copia,
  file_download,
  file_leggi,
  file_prepara,
  file_scrivi,
  file_sposta,
  file_upload,
  keepText,
  keptText,
  logo_path,
  svuota_cartella,
} from './kernel/files'
export {
  calcolaEta,
  capitalize,
  checkJSON,
  data_ita,
  data_usa,
  disegnaStelle,
  double_json,
  getDateString,
  htmlEntities,
  humanDate,
  italianDateTime,
  maxLength,
  number_format,
  parseStringAsNumber,
  sporca,
  strtotime,
  text2float,
  timeToDate,
  trim,
  validEmail,
  weekDay,
} from './kernel/format'
export { inputWarn, oneAtATime, whileBlocked } from './kernel/guard'
export { host } from './kernel/host'
export { asincrono, makeAjaxRequest, nocache, sincrono } from './kernel/http'
export {
  device_platform,
  device_uuid,
  getAndSaveDeviceUuid,
  isInstalledTotemModeEnabled,
  isTotemModeEnabled,
} from './kernel/identity'
export {
  handleCanaryOverride,
  listsOf,
  recordOf,
  zeltoServerBaseUrl,
  zeltoServerDelete,
  zeltoServerGet,
  zeltoServerPost,
  zeltoServerPut,
} from './kernel/jsonApi'
export { entriesOf, webservice, webservice_componi, webserviceAsync } from './kernel/legacy'
export { Markup, plainText } from './kernel/markup'
export {
  altezza_app,
  app_margine_sinistro,
  getInnerW,
  inIframe,
  isDarkModeEnabled,
  isDesktopStyleMorvik,
  isMobile,
  isWeb,
  isWebPlatform,
  larghezza_app,
  larghezza_app_per_alert,
  setSize,
} from './kernel/metrics'
export { ProgressCircle, progress_circle } from './kernel/progress'
export { array2qstring, buildActionUrl, decoded, qstring2array, urlToJson } from './kernel/query'
export {
  amount,
  asItIs,
  byName,
  changesOf,
  flag,
  id,
  idOrNone,
  type Known,
  list,
  number,
  optional,
  type Read,
  record,
  text,
  unlessNo,
  words,
} from './kernel/records'
export { emit, on } from './kernel/signals'
export { state } from './kernel/state'
export { getLocalStorageItem, localStorage_progressivo, readKey, setLocalStorageItem, writeKey } from './kernel/storage'
export {
  currency,
  getComposedString,
  getCurrencyHtml,
  getCurrencyLabel,
  isOn,
  LocalizationHelper,
  l,
  option,
} from './kernel/texts'
export type { Dati, ExceptionRecord, LinkRecord, Negozio } from './kernel/types'
export {
  cents,
  convertDateToEnglishDate,
  deepClone,
  exception,
  fillDefault,
  foreach,
  formatCurrency,
  generateFailedPromise,
  getHumanTimeDifference,
  isExecutable,
  isWebPage,
  isYes,
  parseJson,
  resolvedPromise,
  sameId,
  storedJson,
  wait,
} from './kernel/util'
export {
  getTotemBannerClass,
  needsToStartAndStopExplorer,
  setTotemCustomer,
  startWindowsExplorer,
  stopWindowsExplorer,
  stopWindowsExplorerOnStartup,
  unsetTotemAutomaticUsageTimeout,
  unsetTotemUsageTimeout,
} from './kiosk/runtime'
export { openTotemStart } from './kiosk/startScreen'
export { openCustomerDataPage } from './main/actions'
export { lumeninit_loaded } from './main/start'
export {
  adjust_scroller,
  executeOnLeaveCallbacks,
  hideBriciola,
  mostra_header,
  mostra_solo_header,
  nascondi_header,
  nascondi_solo_header,
  registerOnLeaveCallback,
  registerOnResizeCallback,
  setLabel,
  showBriciola,
} from './nav/bar'
export { layer_opaco_hide, layer_opaco_show } from './nav/dimmer'
export { kept } from './nav/kept'
export { loadPage } from './nav/load'
export { Failure } from './nav/message'
export { ModalView, PopupModalView } from './nav/modal'
export { addressAction, carica_articoli_dettaglio, carica_eventi_dettaglio } from './nav/open'
export { Page, setInnerStep } from './nav/page'
export {
  apri,
  apri_briciola,
  apri_remoto,
  controlla_connessione,
  error_text,
  errore_passaggioDati,
  modalPage,
  navigate,
  no_connection_text,
  openPage,
  redirect,
  redirect_remoto,
  redirectToNavigationService,
  remotePage,
  ricarica,
  risultati,
  risultati_remoto,
  success_text,
  update_text,
} from './nav/pages'
export { Area } from './nav/places'
export { Nothing } from './nav/results'
export { ancora_j, bringTo, distanceIn, scrollBackBy, scrollInTime, scrollToTop } from './nav/scroll'
export { forget, NavigationService, resetCronologia } from './nav/stack'
export { slide_view } from './nav/transition'
export { field, View } from './nav/view'
export { dialog, hideFullScreenLoader, initOnBeforeUnload, showFullScreenLoader } from './nav/wait'
export {
  incrementa_notifiche,
  inizializza_notifiche,
  NotificationBadge,
  pareggia_notifiche_lette,
} from './notifications/badge'
export { type Change, defineChange } from './once/change'
export { paypalConfigurato } from './once/paypal'
export type { Refusal } from './once/request'
export { tellDone } from './once/telling'
export {
  copyAddressParams,
  currentCartSelforderActionOrStoreList,
  getAddressParams,
  handleSelforderAction,
  handOver,
  loadCurrentStoreMultiOrderList,
  type OrderAddress,
  openActionPage,
  openCart,
  openStoreChoice,
  openStoreGroupSelector,
  openStoreSelector,
  readStores,
  type StoreGroup,
  type StoreList,
  type StoreResult,
} from './orders/newOrder'
export { SelforderOrderDetailModal, SelforderSimpleConfirmingOrderDetailModal } from './orders/orderDetail'
export { SelforderOrdersListModal } from './orders/ordersList'
export { SelectTableModal } from './orders/selectTable'
export { BringAFriendModal } from './prizes/bringAFriend'
export { orderPrize, type PickupStore } from './prizes/changes'
export { PrizeDocument, PrizePrices } from './prizes/parts'
export { type Price, type Prize, priceFor, priceInWords } from './prizes/prices'
export {
  loadOrderedPrizes,
  loadPrizes,
  type OrderedPrize,
  recallOrderedPrizes,
  reloadOrderedPrizes,
} from './prizes/prizes'
export { AccountActions } from './profile/accountActions'
export { CardBox } from './profile/cardBox'
export {
  changePassword,
  completeForm,
  deleteAccount,
  saveContacts,
  saveCustomerData,
  saveForm,
  savePhoto,
} from './profile/changes'
export { askForPrivacy, ConsentFields, type Consents, consentValues, PrivacyLink } from './profile/consents'
export { ContactFields, checkContacts } from './profile/contacts'
export { customerData, isForCustomer, refuseData } from './profile/customerData'
export { formOutputField, timeToSend } from './profile/customerForm'
export { DynamicCustomerFormHandler } from './profile/customerFormHandler'
export {
  AddressFields,
  birthDate,
  birthDateExists,
  birthDateText,
  NameFields,
  NewPasswordFields,
  PersonFields,
} from './profile/dataFields'
export { customerValues, hasForbiddenSign, saveCustomerForm } from './profile/formServices'
export { InsertCustomerDataModal } from './profile/insertCustomerData'
export { choosePhoto, PhotoCrop } from './profile/photoChoice'
export {
  recupera_password_new,
  sendPassword,
  sendPasswordByEmail,
  sendPasswordBySms,
} from './profile/recovery'
export { Conversation } from './purchases/conversation'
export { readPurchase } from './purchases/notes'
export { NoPurchases } from './purchases/nothing'
export { type Purchase, type PurchaseEntry, type PurchaseItem, purchaseList } from './purchases/purchase'
export { RiderBox } from './purchases/rider'
export { mostra_notifica } from './push/banner'
export { push_apri_azione, push_notification_handler } from './push/handler'
export { sendCurrentPosition } from './push/position'
export { notifica_visualizzata, notifiche_visualizzate_check } from './push/receipts'
export {
  check_push_permission,
  remindPushNotificationIfNeeded,
  sendPushRegistration,
  showPushNotificationReminder,
} from './push/service'
export { area2titolo, canAppUse, checkIfAppCanUseAndShowMessage, homeTiles, listOption, url2Area } from './shop/areas'
export { banner_pubblica } from './shop/banners'
export { getFullAreaClientiUrl, removeLocalRefsAndDownloadRemoteMorvik } from './shop/config'
export { resetAllergenFilters } from './shop/filter'
export {
  getCurrentLocalizationCode,
  handleLocalizationUpdate,
  imposta_lingua_locale,
  loadLanguages,
  quickSelectLanguage,
} from './shop/language'
export { handleOpenURL, haveToOpenDeepLinkOnWebPlatform, openDeepLinkOnWebPlatform } from './shop/links'
export { removeSplash, reportLoaded } from './shop/splash'
export { sponsor_apri } from './shop/sponsor'
export { FacebookEventsService, logAperturaApp, setupFacebookPixel } from './shop/tracking'
export { type AnchorTabs, setupAnchorTabs } from './widgets/anchorTabs'
export { Barcode, CardBarcode, QrCode } from './widgets/cardCodes'
export { Carousel } from './widgets/carousel'
export { controllaCampoMaggioreDi, controllaCampoNonVuoto, importo_scrivi_facile, setOnSend } from './widgets/fields'
export { CheckField, checkFields, Form, focusField, SelectField, TextField } from './widgets/form'
export {
  convertGeocodeResult,
  daCoordinate_aIndirizzo,
  daIndirizzo_aCoordinate,
  geocodeFromParams,
  geocodeFromParamsUsingServer,
  getCurrentPosition,
  hasNavigator,
  humanDistance,
  LatLongDistance,
  nearestFirst,
  openNavigator,
  showLocationPermissionPrompt,
  toPoint,
} from './widgets/geo'
export { InputModal, PromptModal } from './widgets/input'
export { ITALY, type MapMarker, MapsHelper, StreetMap, ZeltoPersonMarker } from './widgets/map'
export { getGoogleMapAPI, type PlacePrediction, placePredictions } from './widgets/mapsKit'
export {
  MandatoryVariationPopupModal,
  type Option,
  OptionsListModal,
  OptionsPopupModal,
  priceLabel,
  type VariationGroup,
} from './widgets/options'
export { byToken, PagedList, PagedRows } from './widgets/pagedList'
export { Pages } from './widgets/pages'
export { Pulsante } from './widgets/pulsante'
export { Radio, Radios } from './widgets/radios'
export { overlayHide, overlayShow } from './widgets/sheet'
export { SimpleTabs, tabInit } from './widgets/simpleTabs'
export { Stepper } from './widgets/stepper'
export { setupTabs, type Tabs } from './widgets/swipeTabs'
export { type TabElement, TabTitles } from './widgets/titles'
export { Zoomable, zoom_image } from './widgets/viewer'
export { ProductPictures } from './window/pictures'
export { chosenForm, type ProductDetail, picturesOf, readProductDetail } from './window/productDetail'
export {
  offerOf,
  readProduct,
  type ShopWindow,
  shopWindow,
} from './window/products'
export { ProductsPage } from './window/productsPage'
export { SearchBar } from './window/search'
export { mayOrderFrom } from './window/stores'
