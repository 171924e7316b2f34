/**
 * What an answer need not have, by the names of services. A field goes wherever it stands, or only out of the record that
 * comes before its point: `options.helpText`. With `?` it goes where it says no; with `=2`, where it says what its absence
 * says. `*` stands for any letters.
 */
const SPARE: [services: RegExp, fields: string][] = [
  // What a shop has written and set up.
  [
    /^dati_gruppo(_opzioni)?\.php$/,
    `mess_* rivenditore_logo rivenditore_sito iosUrl androidUrl app_icona client_ip_address
    negozi.descrizione negozi.telefono negozi.cellulare negozi.email negozi.gps_coordinate negozi.cap negozi.provincia
    negozi.neg_fb negozi.neg_twitter negozi.neg_instagram negozi.neg_youtube
    stile_home=metro num_colonne_home=2 size_pulsanti_home allinea_testo_pulsanti=1 size_pulsanti_centrale
    layout_centrali collegamenti_centrali slider_home=0 slider_home_offline=0 blocca_slider? header header_desktop
    lumenpass_icon texture tipo_sfondo texture_header tipo_sfondo_header TAG_TITLE formato_immagini nominativo_show?
    visualizza_banner visualizza_banner_intervallo visualizza_sponsor visualizza_sponsor_* gallery_guida*
    localizationUrl lastLocalizationUpdateDate pdf_data_modifica colore_* PushNotificationIconColor
    tracciatura_fattorini_icona* login_email=1 login_card=1 login_obbligatorio? aggiornamento_app_veloce?
    deliveryFormSettings consegna_default consegna_corriere_etichetta pagamento_consegna_etichetta2 pagamento_default`,
  ],
  // Who somebody is, and what she still has to be told.
  [
    /^(login|login_fb_1\.1|dati_cliente_full|qrcode_card|register_allinone|post\w+Customer(V2)?|getGoogleCustomer|dynamic_customer_data_edit(_V3)?|cerca_card_da_codice|operazioni\/dati_cliente)\.php$/,
    `data_nascita sesso indirizzo citta provincia cap regione professione codice_fiscale campanello piano foto?
    primo_login_bool? primo_login_mess? custom_primo_mess? showError? errorMessage? error? consentHasExpired?
    handleExpiredConsent? pin_avvio_richiesto? rinnovabile? scontistica_nome? scontistica_perc? scontistica_prep_nome?
    scontistica_prep_perc? tipo_card_grafica? facebook?`,
  ],
  [/^operazioni\//, 'saldo alert hide?'],
  [/^(catalogo_premi|premi_ordinati|dati_gruppo)\.php$/, 'punti2 punti2_descri .pdf codice_ritiro'],
  [
    /^coupon(_new|_globali)?\.php$/,
    `img descrizione condizioni miniatura tempo credito_residuo? pin_prenotazione pin_bruciatura acquistabile? codice?
    codice_amico? notifiche_push? login_obbligatorio? bruciabile? venduto`,
  ],
  [/^notifiche\.php$/, 'azione? azione=nessuna azione_descrizione'],
  [/^banner\.php$/, 'azione? azione_titolo'],

  // Articles, evenings, pictures.
  [
    /^cms(_1\.1)?\.php$/,
    `map_padding smussa_angoli smussa_angoli_slider loggato=2 accesso? accesso=pubblico sottotitolo telefono email whatsapp_*
    instagram facebook twitter linkedin linkart gallery_alias gallery_titolo youtube pdf pdf2 pdf3 pdf4 pdf5 pdf_auto coupon
    associazione_id pulsanti_paypal`,
  ],
  [/^eventi(_1\.1)?\.php$/, 'oggi?'],
  [/^immagini_offline\.php$/, 'images'],

  // Dishes.
  [
    /^out\/(selforder\/(showcases|web-categories|products|menus|categories)|menu-(showcases|products)|one-time-offers)\//,
    `data.image imageUrl miniatureImageUrl descrizione products.style labels labelsHtml availabilityLabel allergenList addToCartAlert
    stockAvailability stockLevelAlarmInApp? crossSellingProducts variationCategories filters goBackOnProductAdd?
    isComposition? isMenuActivator? showPricesOnAddition? priceToShow? variationGroups? formatId? compositionId? menuId?
    ingredients.description items.description maxQuantity? maximumNumber? minimumNumber? maximumFreeNumber?
    showTitleInApp? maxDishesNumber? mandatory? limitMinutesNumberOffer? showTimeExpiredOffer?
    showFreeShippingThresholdUpsell?`,
  ],

  // Stores, and where they bring things.
  [
    /^out\/(stores\/|table\/|selforder\/(settings|pickup-points)$)/,
    `image imageUrl coordinateGps indirizzo citta nextAvailableSlotLabel showAsBlackedOut? errorMessage? errorMessageTitle?
    promoMessage enable*? selforderStoreGroupsColumnNumber overrideZeltoServerUrl? store.status? isPickupPoint?
    nextDeliveryTimeslot minimumDeliveryWaitingTime nextTakeAwayTimeslot minimumTakeAwayWaitingTime pickupPointMessage
    pickupPointWarningMessage houseNumber province postalCode floor doorbell apartment`,
  ],
  [/^out\/geocode$/, 'result.city result.province result.nation result.postalCode'],

  // Carts, and what is asked before an order goes out.
  [
    /^out\/(selforder\/(carts?|checkout)\b|one-time-offers\/:id\/choice)/,
    `cart.province cart.nation cart.postalCode cart.floor? cart.doorbell? cart.apartment? cart.placeholder? cart.notes?
    cart.day? cart.zone? cart.subcarts? cart.sessionData? cart.cartPaymentId? cart.isPartyModeEnabled?
    cart.showStoreGroupHeader? groupedItems.icon discount? isStatic? isPromo? isPrepaidDiscount? variations? menuItems?
    askForCashInfo? soldOut? soldOutTimeslots? availableCoupons? coupons? hasPickedCoupons? showCouponsPicker?
    needsToChooseForCoupon? needsToChooseForCoupon.title needsToChooseForCoupon.show? miniatureImageUrl descrizione
    variationGroups? oneTimeOfferId? isFirstOneTimeOffer? tableServiceDialog? tableServiceDialog.show?
    tableServiceDialog.banner askForCoversNumber?
    options.deliveryPriceDescription options.checkoutMessage options.cashbackMessage options.freeDeliveryUpsellMessage
    options.confirmOrderButtonText options.confirmOrderText options.placeholderText options.timeslotsMessage
    options.maxNotesCharacters options.*? successMessage successMessageIconClasses nextAction? document.reverse?
    document.qrCode? document.align=1`,
  ],
  [
    /^out\/selforder\/orders/,
    `humanRef moreInfo.is*? moreInfo.showMapInCustomerApp? noteHistory options groupedItems.icon cart.showStoreGroupHeader?
    cart.placeholder cart.notes cart.deliveryMethod discount? isStatic? isPromo? variations? menuItems? reorderable?`,
  ],

  // The kiosk.
  [/^out\/totem\/config$/, 'overrideZeltoServerUrl? settings.*? settings.localizations settings.slider'],

  // Goods.
  [
    /^vetrina\.php$/,
    `offerta_prezzo? offerta_prezzo_card? prezzo_attributi? attributi? gallery offerta_nome? stagione? autore? taglia?
    pdf? pdf_size? venduto?`,
  ],
  [/^attributi\.php$/, 'prezzo? prezzo_meno?'],
  [/^get_delivery_settings\.php$/, 'additionalInfo payments successMessage'],
  [/^ordine_web\.php$/, 'indirizzoCliente posizioneNegozio'],
  [/^ordine_recupera_posizione\.php$/, 'consegna stato nascondiMarkerFattorino?'],
]

/**
 * Counts null, false, an empty text, 0, "0" and an empty list as a no. The value is compared as
 * text, so a rule holds whether a service writes its zero as a number or as a text. The text has
 * to match whole: "0.00" and "false" are no such no, and neither is an empty record, whose text is
 * "[object Object]".
 */
const saysNo = (value: unknown) =>
  value === null || value === false || /^0?$/.test(String(value)) || (Array.isArray(value) && !value.length)

/**
 * Splits one word of the list into a test of the place and a test of the value. "options.*?" gives
 * the place ^options\.\w*$ and asks for a no: options.helpText matches while it is empty and stays
 * once it has words. "login_email=1" gives ^.*\.login_email$ and matches 1 and "1", but not true,
 * whose text is "true". "app_icona", with neither sign, matches whatever it holds.
 */
function ruleOf(rule: string) {
  const [, record = '.*', name = '', onlyNo, same] = /^(?:(\w*)\.)?([\w*]+)(\?)?(?:=(.*))?$/.exec(rule) ?? []
  // Without a point the record is undefined and becomes ".*", so the field matches in any record.
  // A point with nothing before it gives an empty record, which the default leaves alone: ".pdf"
  // matches only where within is empty, at the top of an answer, and spares the pdf of a record
  // further in. One point at most fits the pattern, so a rule can name the nearest record but no
  // longer path.
  return {
    field: new RegExp(`^${record}\\.${name.replaceAll('*', '\\w*')}$`),
    // The question mark is looked at first, then the value after "=", and a rule with neither is
    // content with anything. A field that may go for a no and also for one certain value therefore
    // needs two rules, as in "azione? azione=nessuna".
    says: (value: unknown) => (onlyNo ? saysNo(value) : same === undefined || String(value) === same),
  }
}

/**
 * Built once, when the module loads, since the tests run for field after field of an answer.
 * Splitting at any white space lets the lists above run over several lines; trim keeps an empty
 * piece at either end from becoming a rule without a name. The expressions are shared by all calls
 * and must stay without the g flag, with which test() would start where the last match ended.
 */
const RULES = SPARE.map(([services, fields]) => ({ services, rules: fields.trim().split(/\s+/).map(ruleOf) }))

/** Whether the app has to do without this field of a record, which itself is the field `within` of another. */
export function isSpare(service: string, within: string, field: string, value: unknown): boolean {
  // Several entries may fit one service, and their rules add up: dati_gruppo.php has those of the
  // shop and also "punti2" from the prizes. One matching rule is enough. Members of a list bear
  // the name of the list, so the email of a shop in negozi is tested as "negozi.email". At the top
  // within is empty and the text begins with the point, as in ".pdf", which is why the place
  // always has one. An empty service name fits no entry, so nothing is spare there.
  return RULES.some(
    ({ services, rules }) =>
      services.test(service) && rules.some(one => one.field.test(`${within}.${field}`) && one.says(value)),
  )
}
