/*
 * Builds the page on which a customer picks how to pay an amount, in a current and an old variant
 * that differ in their methods and in what they show while loading. On showing, the page asks the
 * service for labels, which can replace a button's text, add to it or hide the button. A tap then
 * opens the PIN page with the card, the amount and the chosen tipo. The labels, isSettled and
 * hasFailed decide together what content draws.
 */
import type { CardHolder } from '../card/summary'
import { ialert } from '../kernel/dialogs'
import { webserviceAsync } from '../kernel/legacy'
import { Markup } from '../kernel/markup'
import { array2qstring } from '../kernel/query'
import { flag, type Known, list, record, text } from '../kernel/records'
import { currency } from '../kernel/texts'
import { parseJson } from '../kernel/util'
import { setLabel } from '../nav/bar'
import { Page } from '../nav/page'
import { apri_remoto } from '../nav/pages'
import { isForCustomer } from '../profile/customerData'
import { CustomerCard } from './customerCard'
import { OPERATIONS } from './operation'

/** What a service may say of a part of the page: `label` is its id. */
const readLabel = record({ label: text, testo: text, hide: flag })
export const readLabels = list(readLabel)

/**
 * `id` names both the button and the label that can replace its whole content; `text` names a
 * second label shown beside the title. The title comes from OPERATIONS unless one is given.
 */
const method = (id: string, text: string, tipo: string, title = OPERATIONS[tipo]) => ({ id, text, tipo, title })

const METHODS = [
  method('euro_contanti', 'labelEuroContanti', 'contanti'),
  method('credito_alternativo', 'labelCreditoAlt', 'valuta_alternativa'),
  method('euro_da_card', 'labelEuroDaCard', 'euro_da_card'),
  method('credito_alt_contanti', 'labelCreditoAltContanti', 'valuta_alternativa_contanti'),
]
/**
 * Picks from METHODS by position: euro_da_card first, then contanti. Reordering METHODS changes
 * this list too.
 */
const OLD_METHODS = [
  METHODS[2],
  METHODS[0],
  method('credito_alternativo', 'labelCreditoAlt', 'valuta_alternativa', 'Brezo+'),
]

const ERROR = 'erroreCreditoNonDisponibile'

/** The ways in which a customer can pay an amount: the server says which, and what each means for her. */
export const methodsPage = ({ isOld = false } = {}) =>
  class extends Page<'codice_chiaro' | 'importo', { holder: CardHolder }> {
    methods = isOld ? OLD_METHODS : METHODS
    labels: Partial<Record<string, Known<typeof readLabel>>> = {}
    /** What is about to go must not be under the finger, and another way in its place. */
    isSettled = false
    /**
     * Set when the answer could not be parsed or named a label that this page does not know. No
     * answer at all leaves it false.
     */
    hasFailed = false

    override async onShown() {
      if (!isForCustomer()) return
      setLabel('Metodo di pagamento')
      if (!this.request.codice_chiaro) return void ialert("Errore nell'aggancio della card")
      await this.load(this.caricaDettagliAttivazione())
      // Set only after loading has ended; until then a tap on a method does nothing.
      this.isSettled = true
    }

    /** Without an answer she can choose all the same: whether it is possible the server says before it asks for the PIN. */
    async caricaDettagliAttivazione() {
      const { codice_chiaro, importo } = this.request
      // A failed request becomes undefined, so the method returns with empty labels and no method
      // is hidden.
      const answer = await this.live(
        webserviceAsync('operazioni/card_metodo_pagamento.php', { codice_chiaro, importo }).catch(() => undefined),
      )
      if (!answer) return
      const come = parseJson(answer.responseText)
      const labels = readLabels(come)
      // The ids that the page can place: the error line, and both labels of each method in this
      // variant.
      const known = [ERROR, ...this.methods.flatMap(({ id, text }) => [id, text])]
      const found = labels.filter(({ label }) => known.includes(label))
      this.labels = {}
      for (const { label, testo, hide } of found) {
        // A label may come more than once. A later text replaces the earlier one unless it is
        // empty, and hide sticks once set: "A" shown, then an empty text with hide, ends as "A"
        // hidden.
        const before = this.labels[label]
        this.labels[label] = { label, testo: testo || before?.testo || '', hide: hide || !!before?.hide }
      }
      // One unknown label is enough to fail: with 5 labels read and 4 known, 4 < 5 holds. The
      // known ones stay in use all the same.
      this.hasFailed = !come || found.length < labels.length
      if (this.hasFailed) void ialert('Errore nel caricamento dei dati')
    }

    cliente_inserisci_pin(tipo: string) {
      const { codice_chiaro = '', importo = '' } = this.request
      const query = array2qstring({ codice_chiaro: encodeURIComponent(codice_chiaro), importo, tipo })
      return apri_remoto(`pagamento_inserisci_pin.html?${query}`)
    }

    /**
     * Gives something falsy for a label that is absent, empty or hidden, which lets a button fall
     * back to its title. Hiding the label under a method's `id` removes the button; hiding the one
     * under its `text` removes only that addition.
     */
    text(id: string) {
      const { testo, hide } = this.labels[id] ?? {}
      return testo && !hide && <Markup {...{ id }} tag="span" text={testo} />
    }

    content() {
      const { holder } = this.requestObject
      // The old variant draws no methods until loading has ended, and none after a failure. The
      // current one draws them at once, disabled until settled.
      const isHidden = isOld && (!this.isSettled || this.hasFailed)
      return (
        <div class="desk">
          {holder && <CustomerCard of={holder} isShort />}
          <p class="desk-amount">{currency(this.request.importo ?? 0)}</p>
          <p class="desk-error">{this.text(ERROR)}</p>
          {!isHidden &&
            this.methods
              .filter(({ id }) => !this.labels[id]?.hide)
              .map(({ id, text, tipo, title }) => (
                <button
                  type="button"
                  id={id}
                  class="scheda desk-method"
                  aria-disabled={!this.isSettled}
                  onClick={() => this.isSettled && this.cliente_inserisci_pin(tipo)}
                >
                  {this.text(id) || [<strong>{title}</strong>, this.text(text)]}
                </button>
              ))}
        </div>
      )
    }
  }
