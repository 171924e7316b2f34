/*
 * Describes the shop's customer form as plain data: the fields in the order of the list, and
 * settings that point at four of them by id. Each entry passes through field, which lays the
 * entry's own keys over a common set of flags, so an entry states only where it differs. MUST,
 * QUICK and CONSENT are spread into entries to raise one flag each. A section carries flags of its
 * own, so a heading has to be switched off together with its fields, as the password section is
 * with isForEdit: 0.
 */
import { ValidationType as Check, CustomFieldsType as Type } from '../../src/kernel/enums'
import type { Field } from '../../src/profile/formDefinition'

/** What it leaves out the app takes for empty. */
type Definition = Partial<
  Record<Exclude<keyof Field, 'id' | 'fieldType' | 'options' | 'customerTableField'>, string | number>
> & {
  /**
   * Left out of the Record above because a list is neither a string nor a number. An option that
   * is not preselected omits isDefault; the type has no 0 for it.
   */
  options?: { value: string; description: string; isDefault?: 1 }[]
  /**
   * Fields may go without it: the repeated password (19) has none, nor have the answers about the
   * table (13 to 16).
   */
  customerTableField?: string
}

/**
 * The id is what settings refers to, so renumbering 6, 7, 18 or 19 means changing settings too. It
 * says nothing about position: 20 stands between 4 and 5.
 */
export type FormField = Definition & { id: number; fieldType: number }

/** On every form but the shortest, and never closed, unless it says otherwise. */
const field = (id: number, fieldType: number, more: Definition): FormField => ({
  id,
  fieldType,
  isMandatory: 0,
  isEditable: 1,
  isForRegistration: 1,
  isForEdit: 1,
  isForConsent: 0,
  isForQuickRegistration: 0,
  ...more,
})

/**
 * Works because field spreads an entry's keys after its defaults: the 1 here replaces isMandatory:
 * 0.
 */
const MUST = { isMandatory: 1 }
/**
 * Carried by the first name (2), the mobile (6) and the consent to data processing (22). No
 * section has it, so these three are flagged without a heading.
 */
const QUICK = { isForQuickRegistration: 1 }
/**
 * Adds a form and takes none away: fields 21 to 24 keep isForRegistration: 1, and only 22 gives up
 * isForEdit.
 */
const CONSENT = { isForConsent: 1 }

/**
 * The text doubles as the value: 'Integrale' becomes { value: 'Integrale', description:
 * 'Integrale' }. Rewording a choice therefore changes its value as well, and two equal
 * descriptions could not be told apart.
 */
const choices = (...descriptions: string[]) => [
  { value: '', description: 'Scegli' },
  ...descriptions.map(description => ({ value: description, description })),
]

/** What Tarvello asks of its customers, where the shop uses a form of its own. */
export const customerForm = {
  settings: { passwordFormFieldId: 18, passwordConfirmFormFieldId: 19, phoneFormFieldId: 6, emailFormFieldId: 7 },
  fields: [
    field(1, Type.section, { label: 'Piacere di conoscerti' }),
    field(2, Type.text, { label: 'Nome', customerTableField: 'nome', ...MUST, ...QUICK }),
    field(3, Type.text, { label: 'Cognome', customerTableField: 'cognome', ...MUST }),
    field(4, Type.date, {
      label: 'Data di nascita',
      customerTableField: 'data_nascita',
      fieldValidationType: Check.birthDateIsValid,
    }),
    field(20, Type.image, { label: 'La tua foto', customerTableField: 'foto' }),

    field(5, Type.section, { label: 'Dove ti troviamo' }),
    field(6, Type.telephone, {
      label: 'Cellulare',
      customerTableField: 'cellulare',
      fieldValidationType: Check.phoneNumber,
      mandatoryErrorText: 'Lasciaci un numero: ti chiamiamo solo se c’è un problema con l’ordine.',
      ...MUST,
      ...QUICK,
    }),
    // She signs in with it: a new one has to be confirmed first.
    field(7, Type.text, {
      label: 'E-mail',
      customerTableField: 'email',
      fieldValidationType: Check.isEmail,
      isEditable: 0,
      ...MUST,
    }),
    field(8, Type.text, { label: 'Indirizzo', customerTableField: 'indirizzo' }),
    field(9, Type.text, {
      label: 'CAP',
      customerTableField: 'cap',
      fieldValidationType: Check.exactLength,
      fieldValidationParam: 5,
    }),
    field(10, Type.text, { label: 'Città', customerTableField: 'citta' }),
    field(11, Type.text, { label: 'Nome sul campanello', customerTableField: 'campanello' }),

    field(12, Type.section, { label: 'A tavola' }),
    field(13, Type.optionsSelectByQuery, {
      label: 'Il tuo Tarvello',
      options: [
        { value: '1', description: 'Tarvello Centro', isDefault: 1 },
        { value: '2', description: 'Tarvello Bolognina' },
        { value: '3', description: 'Tarvello ai Giardini' },
      ],
    }),
    field(14, Type.optionsSelect, {
      label: 'Come ti piace la pizza?',
      options: choices('Sottile e croccante', 'Alta e soffice', 'Integrale', 'Senza glutine'),
    }),
    field(15, Type.text, {
      label: 'Allergie e intolleranze',
      fieldValidationType: Check.maximumLength,
      fieldValidationParam: 200,
    }),
    field(16, Type.boolean, { label: 'Di solito mi serve un seggiolone' }),

    field(17, Type.section, { label: 'La tua password', isForEdit: 0 }),
    field(18, Type.text, {
      label: 'Password',
      customerTableField: 'password',
      fieldValidationType: Check.passwordIsValid,
      isForEdit: 0,
      ...MUST,
    }),
    field(19, Type.text, {
      label: 'Ripeti la password',
      fieldValidationType: Check.passwordsAreTheSame,
      isForEdit: 0,
      ...MUST,
    }),

    field(21, Type.section, { label: 'I tuoi consensi', ...CONSENT }),
    field(22, Type.boolean, {
      label: 'Ho letto l’informativa e acconsento al <b>trattamento dei miei dati</b>',
      customerTableField: 'autorizzazione_dati_personali',
      mandatoryErrorText: 'Senza il consenso al trattamento dei dati non possiamo aprirti un account.',
      isForEdit: 0,
      ...MUST,
      ...CONSENT,
      ...QUICK,
    }),
    field(23, Type.boolean, {
      label: 'Scrivetemi quando c’è una novità o un’offerta',
      customerTableField: 'autorizzazione_newsletter',
      ...CONSENT,
    }),
    field(24, Type.boolean, {
      label: 'Potete passare i miei dati ai vostri partner',
      customerTableField: 'autorizzazione_rivendi_dati',
      ...CONSENT,
    }),
  ],
}
