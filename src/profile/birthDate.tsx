/*
 * Asks for a date of birth in a popup, with buttons for the day, the month, the decade and the
 * year in turn. The fields of the popup hold what has been chosen, and the first one still at 0
 * decides the next question. Filling a field brings up the next set of buttons, until a year that
 * passes the check closes the popup with the date. Closing it earlier reports either no change or
 * a deletion.
 */
import type { VNode } from 'vue'
import { ialert } from '../kernel/dialogs'
import { capitalize } from '../kernel/format'
import { l, type TextKey } from '../kernel/texts'
import { PopupModalView } from '../nav/modal'
import { PopupHeading } from '../widgets/options'

const MONTHS = [
  'january',
  'february',
  'march',
  'april',
  'may',
  'june',
  'july',
  'august',
  'september',
  'october',
  'november',
  'december',
] as const satisfies TextKey[]

/**
 * Both ends are included, and a `to` far below `from` gives an empty list.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i)

/** In a leap year, unless one is given. */
export const dayExists = (day: number, month: number, year = 2000) => day <= new Date(year, month, 0).getDate()

type Question = { text: string; columns: number; choices: { label: string; choose(): void }[] }

/** Asks for the day, the month and the year, with few and large targets, and closes itself. */
class BirthDatePopup extends PopupModalView<object, string> {
  private day = 0
  private month = 0
  private decade = 0
  /**
   * `restart` leaves this alone, so closing the popup after `clear` still means a deletion, even
   * if a new date was begun.
   */
  private isCleared = false

  /** What has been chosen so far is taken back. */
  private restart() {
    this.day = this.month = this.decade = 0
  }

  clear() {
    this.restart()
    this.isCleared = true
  }

  /**
   * An empty text deletes the date and `false` leaves it as it is. A date completed after `clear`
   * leaves through `chooseYear` instead, so the deletion no longer counts.
   */
  override closePopup() {
    return this.leave(this.isCleared ? '' : false)
  }

  private async chooseMonth(month: number) {
    this.month = month
    await this.check()
  }

  private async chooseYear(year: number) {
    // The year needs no field, as nothing is asked after it. Day and month get no leading zeros.
    if (await this.check(year)) await this.leave(`${this.day}/${this.month}/${year}`)
  }

  /**
   * Runs after the month, with the leap year 2000, and again after the year: 31 April fails at
   * once, while 29 February passes at first and fails with 2001. A failure leads back to the
   * question for the day.
   */
  private async check(year?: number): Promise<boolean> {
    if (dayExists(this.day, this.month, year)) return true
    await ialert(l.date_not_valid)
    this.restart()
    return false
  }

  private question(): Question {
    const thisYear = new Date().getFullYear()
    const oldest = thisYear - 99
    const choice = (n: number, choose: (n: number) => void, label = String(n)) => ({ label, choose: () => choose(n) })
    const setDay = (day: number) => {
      this.day = day
    }
    const setDecade = (decade: number) => {
      this.decade = decade
    }
    if (!this.day) return { text: l.select_day, columns: 7, choices: numbers(1, 31).map(n => choice(n, setDay)) }
    if (!this.month)
      return {
        text: l.select_month,
        columns: 3,
        choices: MONTHS.map((name, i) => choice(i + 1, this.chooseMonth, capitalize(l[name]))),
      }
    // If this year is 2024, the oldest is 1925: the decade 1920 offers 1925 to 1929, and 2020
    // offers 2020 to 2024. As long as no decade is chosen the list is empty and goes unused.
    const years = numbers(Math.max(this.decade, oldest), Math.min(this.decade + 9, thisYear))
    if (this.decade) return { text: l.select_year, columns: 3, choices: years.map(n => choice(n, this.chooseYear)) }
    const decades = numbers(Math.floor(oldest / 10), Math.floor(thisYear / 10)).map(n => n * 10)
    const nameOf = (decade: number) => `${capitalize(l.years)} ${decade}–${decade + 9}`
    return { text: l.select_year, columns: 2, choices: decades.map(n => choice(n, setDecade, nameOf(n))) }
  }

  content() {
    // The fields make up the key of the group below, so a changed field mounts new buttons, and
    // the first of them takes the focus.
    const { text, columns, choices } = this.question()
    const soFar = [this.day, this.month && l[`short_${MONTHS[this.month - 1]}`]].filter(Boolean).join(' ')
    return (
      <div class="birth-date">
        <PopupHeading title={this.options.title} close={this.closePopup} />
        <p id="birth-date-question">
          {text} <strong>{soFar}</strong>
        </p>
        <div
          key={`${this.day}-${this.month}-${this.decade}`}
          role="group"
          aria-labelledby="birth-date-question"
          class="birth-date-choices"
          style={{ '--columns': columns }}
          onKeydown={event => moveFocus(event, columns)}
          // The button that had the focus has gone.
          {...{ onVnodeMounted: ({ el }: VNode) => el?.querySelector('button').focus({ preventScroll: true }) }}
        >
          {choices.map(({ label, choose }) => (
            <button type="button" onClick={choose}>
              {label}
            </button>
          ))}
        </div>
        <button type="button" class="link" onClick={this.clear}>
          {l.delete_and_try_again}
        </button>
      </div>
    )
  }
}

/** Arrow keys lead through the choices as they lie. */
function moveFocus(event: KeyboardEvent, columns: number) {
  const steps: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns }
  const step = steps[event.key]
  const button = event.target as HTMLElement
  if (!step || !button.parentElement) return
  event.preventDefault()
  const buttons = [...button.parentElement.children] as HTMLElement[]
  // With 7 columns the down arrow leads from 4 to 11. Beyond either end there is no button, and
  // the focus stays where it is.
  buttons[buttons.indexOf(button) + step]?.focus()
}

/** Asks for a date of birth: "5/3/1990", "" when it is to be deleted, and nothing when it stays as it is. */
export const birthDateMask = (title: string) =>
  new Promise<string | undefined>(resolve => {
    // Testing for an empty value would not do here: `''` has to reach the caller, and just `false`
    // turns into `undefined`.
    const confirmCallback = (date: string | false) => resolve(date === false ? undefined : date)
    const popup = new BirthDatePopup(
      {},
      { title, openingAnimationTime: 250, closingAnimationTime: 200, confirmCallback },
    )
    void popup.showPopup()
  })
