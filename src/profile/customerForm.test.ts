/*
 * Drives the customer form without drawing it. A test writes a shop's field definition into
 * `state.GRUPPO`, builds a form, fills it with values as services write them, and reads back the
 * fault or the output. The definition has to be in place first, because the form picks its fields
 * while it is constructed. State is shared by all tests and reset before each one.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { ValidationType as Check, CustomFieldsType as Type } from '../kernel/enums'
import { resetState, state } from '../kernel/state'
import type { Gruppo } from '../kernel/types'
import { type FormMode, formOutputField } from './customerForm'
import { DynamicCustomerFormHandler } from './customerFormHandler'
import type { Field } from './formDefinition'
import { hasForbiddenSign } from './formServices'

/**
 * One password id is a number and the other a string on purpose: fields 8 and 9 must be recognised
 * either way.
 */
const settings = {
  passwordFormFieldId: 8,
  passwordConfirmFormFieldId: '9',
  phoneFormFieldId: 'tel',
  emailFormFieldId: 'mail',
}

/** As careless as a shop may write it. */
type Definition = Partial<Record<keyof Field, unknown>>

/**
 * By default a field is on the registration and the edit form and may be changed; quick
 * registration and consent have to be asked for through `more`. The flags mix `true` and 1, as
 * both have to count. The bold label shows that its markup reaches the messages unchanged.
 */
const field = (id: string | number, fieldType: number, more: Definition = {}): Definition => ({
  id,
  fieldType,
  label: `<b>${id}</b>`,
  isForRegistration: true,
  isForEdit: 1,
  isEditable: 1,
  ...more,
})

/**
 * Call it before `form()`: a form that exists already keeps the fields it was built with.
 */
function shopAsksFor(...fields: Definition[]) {
  state.GRUPPO = { opzioni: { customerForm: { fields, settings } } } as unknown as Gruppo
}
/**
 * Without an argument this is a registration; `{}` gives the form that edits known data.
 */
const form = (config: Partial<FormMode> = { isForRegistration: true }) => new DynamicCustomerFormHandler(config)
const ids = (config: Partial<FormMode>) =>
  form(config)
    .getOutput()
    .map(({ id }) => id)
    .join(' ')

beforeEach(() => {
  resetState()
  // With a truthy value here picture fields would be skipped by the validation, and a mandatory
  // photo would not be missed.
  state.EMULATORE = 0
  // Short texts of the test's own; `%1%` is where the label goes.
  state.LINGUA = {
    field_is_mandatory: 'missing %1%',
    field_is_not_valid: 'wrong %1%',
    field_is_not_a_valid_email: 'no e-mail %1%',
    password_length_invalid: 'short',
    passwords_are_different: 'different',
  }
})

test('each form has its own fields', () => {
  const nowhere = { isForRegistration: 0, isForEdit: null } as const
  shopAsksFor(
    field('title', Type.section),
    field('name', Type.text),
    field('once', Type.text, { isForEdit: false }),
    field('later', Type.text, { isForRegistration: false }),
    field('privacy', Type.boolean, { ...nowhere, isForConsent: true }),
    field('quick', Type.text, { ...nowhere, isForQuickRegistration: 1 }),
    field(8, Type.text),
    field(9, Type.text),
  )
  // The section "title" holds no value, so it is missing from each of these outputs.
  expect(ids({ isForRegistration: true })).toBe('name once 8 9')
  // Same choice as a registration, less the two password fields named in the settings.
  expect(ids({ isForCompletion: true })).toBe('name once')
  expect(ids({})).toBe('name later 8 9')
  expect(ids({ isForConsent: true })).toBe('name later privacy 8 9')
  // Quick registration is looked at first, so it wins although the registration flag is set as
  // well.
  expect(ids({ isForQuickRegistration: true, isForRegistration: true })).toBe('quick')
})

test('a kind of field that the app does not know is left out everywhere', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  // The unknown field is mandatory and empty: were it kept, the second form could not be valid.
  shopAsksFor(field('many', 14, { isMandatory: true }), field('name', Type.text))
  expect([ids({}), form().validateForm().valid]).toEqual(['name', true])
  expect(warn).toHaveBeenCalledWith('DynamicCustomerFormHandler: unsupported field type: 14')
})

test('a careless definition leaves a form that works', () => {
  // The fields come as an object with numbered keys and a null among them. "nothing" is mandatory
  // but offers no choice, so it cannot be demanded. "fixed" is not editable.
  const fields = {
    0: null,
    1: { ...field('name', Type.text, { options: [], isMandatory: '1' }), fieldType: '12', label: null },
    2: field('cap', Type.text, { fieldValidationType: '3', fieldValidationParam: null }),
    3: field('nothing', Type.optionsSelect, { isMandatory: 1, options: null }),
    4: field('chosen', Type.optionsSelect, {
      options: { 0: { value: null, description: '' }, 1: { value: 2, description: '', isDefault: '1' } },
    }),
    5: field('fixed', Type.telephone, { isMandatory: 1, fieldValidationType: Check.phoneNumber, isEditable: '0' }),
    6: field('born', Type.date, { fieldValidationType: Check.birthDateIsValid, isEditable: 1 }),
    7: field('no', Type.boolean),
  }
  state.GRUPPO = { opzioni: { customerForm: { fields, settings: null } } } as unknown as Gruppo
  const one = form({})
  // The values are an object, too. "ask Ada" is no phone number, but once filled in, "fixed" is
  // closed to the customer and its check is skipped. A date of zeros counts as no date.
  one.fill({
    0: { id: 'name', value: 'Ada' },
    1: { id: 'cap', value: 40124 },
    2: { id: 'born', value: '0000-00-00' },
    3: { id: 'no', value: '0' },
    4: { id: 'fixed', value: 'ask Ada' },
  })
  expect(one.validateForm()).toEqual({ valid: true })
  // "nothing" gives an empty text for want of options, "chosen" its default 2 as text, and "born"
  // null.
  expect(one.getOutput().map(({ value }) => value)).toEqual(['Ada', '40124', '', '2', 'ask Ada', null, false])
})

test('what the shop has no answer to is open, and has to be filled', () => {
  // None of these forms is a first filling, so with `isEditable` 0 it is only the lack of a known
  // answer that keeps a field open.
  const must = { isMandatory: 1, isEditable: 0, isForConsent: 1, isForQuickRegistration: 1 }
  shopAsksFor(field('mail', Type.text, must), field('yes', Type.boolean, must))
  expect(form({ isForQuickRegistration: true }).validateForm().message).toBe('missing <b>mail</b>')
  const one = form({ isForConsent: true })
  // The value 0 leaves the box unticked, which is no answer: "yes" stays open and is missed, while
  // "mail" is now closed.
  one.fill([
    { id: 'mail', value: 'ada' },
    { id: 'yes', value: 0 },
  ])
  expect(one.validateForm().message).toBe('missing <b>yes</b>')
})

test('a choice that is not offered stays, unless another one has to be made', () => {
  const options = [{ value: 'thin', description: 'Thin' }]
  const must = { isMandatory: 1 }
  // "store" has no options at all, so nothing can be demanded there; "pizza" offers one, and
  // "thick" is not it.
  shopAsksFor(field('store', Type.optionsSelectByQuery, must), field('pizza', Type.optionsSelect, { ...must, options }))
  const one = form({})
  const values = [
    { id: 'store', value: 7 },
    { id: 'pizza', value: 'thick' },
  ]
  one.fill(values)
  expect(one.getOutput()).toEqual([
    { id: 'store', value: '7' },
    { id: 'pizza', value: 'thick' },
  ])
  // The output keeps "thick", yet for the validation a mandatory choice that is not among the
  // options counts as missing.
  expect(one.validateForm().message).toBe('missing <b>pizza</b>')
})

test('an "&" in the words of the shop is no fault of hers', () => {
  const options = [{ value: 'Caffè & Bar', description: '' }]
  shopAsksFor(field('store', Type.optionsSelect, { options }), field('name', Type.text))
  const one = form()
  // The only option is chosen from the start, so the form holds an "&" before anything is filled
  // in.
  expect(hasForbiddenSign(one)).toBe(false)
  one.fill([{ id: 'name', value: 'A & B' }])
  expect(hasForbiddenSign(one)).toBe(true)
})

/**
 * Takes the local calendar day and drops the time, so the age counted from its midnight can be up
 * to a day more than `days`.
 */
const daysAgo = (days: number) => {
  const date = new Date(Date.now() - days * 86_400_000)
  return `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`
}

describe('a value', () => {
  // Apart from passwords, values are trimmed before the check: " ab " has 2 characters and fails a
  // minimum of 3, " 40124 " has exactly 5.
  const CASES: [name: string, check: number, param: number, good: string[], bad: string[], message: string][] = [
    ['e-mail address', Check.isEmail, 0, ['a.b@c-d.it', '"a b"@[1.2.3.4]'], ['a@b', 'a..b@c.it'], 'no e-mail <b>x</b>'],
    ['minimum length', Check.minimumLength, 3, ['abc', 'abcd'], ['ab', ' ab '], 'wrong <b>x</b>'],
    ['exact length', Check.exactLength, 5, ['40124', ' 40124 '], ['4012', '401245'], 'wrong <b>x</b>'],
    ['maximum length', Check.maximumLength, 3, ['a', 'abc'], ['abcd'], 'wrong <b>x</b>'],
    ['password', Check.passwordIsValid, 0, ['123456'], ['12345'], 'short'],
    ['phone', Check.phoneNumber, 0, ['+39 333 1', '051 2'], ['051-2', '+', '3+3'], 'wrong <b>x</b>'],
  ]
  // `test.for` hands over each row as one array, hence the destructuring in the parameter.
  test.for(CASES)('has to pass as %s', ([, fieldValidationType, fieldValidationParam, good, bad, message]) => {
    shopAsksFor(field('x', Type.text, { fieldValidationType, fieldValidationParam }))
    // A new form for each value, so that nothing is left over from the one before.
    const check = (value: string) => {
      const one = form()
      one.fill([{ id: 'x', value }])
      return one.validateForm()
    }
    // Blank values pass under each check, because the field is not mandatory and the validation
    // ends before the check.
    for (const value of ['', '  ', ...good]) expect(check(value)).toEqual({ valid: true })
    for (const value of bad) expect(check(value)).toEqual({ valid: false, message })
  })

  test('gives an age from 6 to 99 years of 365 days', () => {
    shopAsksFor(field('born', Type.date, { fieldValidationType: Check.birthDateIsValid }))
    const passes = (days: number) => {
      const one = form()
      one.fill([{ id: 'born', value: daysAgo(days) }])
      return one.validateForm().valid
    }
    // Two days off each limit leave room for the time of day. The lower limit is 2190 days: 2188
    // fails and 2192 passes. The upper one is 36135: 36133 passes and 36137 fails.
    const edges = [6 * 365 - 2, 6 * 365 + 2, 30 * 365, 99 * 365 - 2, 99 * 365 + 2]
    expect(edges.map(passes)).toEqual([false, true, true, true, false])
  })

  test('repeats the password, wherever that stands', () => {
    const again = field(9, Type.text, { fieldValidationType: Check.passwordsAreTheSame })
    // The repetition stands first, so its check cannot rely on the password having been visited
    // already.
    shopAsksFor(again, field(8, Type.text))
    const one = form()
    one.fill([
      { id: 9, value: 'pizza1' },
      { id: 8, value: 'pizza2' },
    ])
    expect(one.validateForm()).toEqual({ valid: false, message: 'different' })
    // Filling touches only the fields it names: the repetition keeps "pizza1" and now matches. The
    // id "8" finds field 8.
    one.fill([{ id: '8', value: 'pizza1' }])
    expect(one.validateForm().valid).toBe(true)
    // With the password off the edit form there is nothing to compare with, and the repetition
    // passes.
    shopAsksFor(again, field(8, Type.text, { isForEdit: false }))
    const edit = form({})
    edit.fill([{ id: 9, value: 'pizza1' }])
    expect(edit.validateForm().valid).toBe(true)
  })
})

test('what is mandatory has to be filled, and the first fault is told', () => {
  const must = { isMandatory: 1 }
  shopAsksFor(
    field('title', Type.section, must),
    field('yes', Type.boolean, must),
    field('born', Type.date, { ...must, mandatoryErrorText: 'When?' }),
    field('photo', Type.image, must),
  )
  const one = form()
  // Validated before each filling and once after the last, so the messages show the fault moving
  // down the form. The mandatory section is passed over.
  const messages = [one.validateForm().message]
  for (const entry of [
    { id: 'yes', value: 1 },
    { id: 'born', value: '1990-03-05' },
    { id: 'photo', value: 'AA+/' },
  ]) {
    one.fill([entry])
    messages.push(one.validateForm().message)
  }
  expect(messages).toEqual(['missing <b>yes</b>', 'When?', 'missing <b>photo</b>', undefined])
  one.fillDefault()
  // `fillDefault` has emptied the mandatory photo, but where no photo can be taken it is not
  // demanded.
  state.EMULATORE = 1
  expect(one.validateForm().valid).toBe(true)
})

test('values come out as they went in, in the order of the form', () => {
  // The values 1 and "two" both come out as text. A marked default beats the first option, so
  // "kept" ends as "two"; "first" has no default and takes "1".
  const options = [
    { value: 1, description: 'One' },
    { value: 'two', description: 'Two', isDefault: true },
  ]
  shopAsksFor(
    field('title', Type.section),
    field('text', Type.text),
    field('kept', Type.optionsSelect, { options }),
    field('first', Type.optionsSelectByQuery, { options: options.slice(0, 1) }),
    field('chosen', Type.optionsSelect, { options }),
    field('unknown', Type.optionsSelect, { options }),
    field('yes', Type.boolean),
    field('no', Type.boolean),
    field('born', Type.date),
    field('never', Type.date),
    field('photo', Type.image),
    field('none', Type.image),
  )
  const one = form()
  // Filled in another order than the form's. "elsewhere" belongs to no field and is dropped;
  // "three" is not offered but kept.
  one.fill([
    { id: 'none', value: null },
    { id: 'photo', value: 'AA+/' },
    { id: 'never', value: null },
    { id: 'born', value: '1990-03-05' },
    { id: 'yes', value: 'si' },
    { id: 'no', value: '' },
    { id: 'unknown', value: 'three' },
    { id: 'chosen', value: 1 },
    { id: 'text', value: ' "è" \\ <b> ' },
    { id: 'elsewhere', value: 'x' },
  ])
  const expected = {
    text: '"è" \\ <b>',
    kept: 'two',
    first: '1',
    chosen: '1',
    unknown: 'three',
    yes: true,
    no: false,
    born: '1990-03-05',
    never: null,
    photo: 'data:image/jpeg;base64,AA+/',
    none: '',
  }
  const sent = JSON.parse(formOutputField(one)) as { id: string; value: unknown }[]
  expect(Object.fromEntries(sent.map(({ id, value }) => [id, value]))).toEqual(expected)
  // `toEqual` ignores the order of keys, so the order of the fields is compared on its own.
  expect(sent.map(({ id }) => id)).toEqual(Object.keys(expected))
  // A single picture value comes percent-encoded, whereas `formOutputField` has decoded it once,
  // giving the plain data address above.
  expect(one.getFieldValueById('photo')).toBe('data%3Aimage%2Fjpeg%3Bbase64%2CAA%2B%2F')
  expect([one.getFieldValueById('text'), one.getFieldValueById('elsewhere')]).toEqual([expected.text, null])
})
