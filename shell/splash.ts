type Row = 'entra' | 'download' | 'empty' | 'connessione_assente'

const ROWS: Row[] = ['entra', 'download', 'empty', 'connessione_assente']
const BAR_WIDTH = 200

/** The app may use the same ids while the splash still covers it. */
const element = (id: string) => document.querySelector<HTMLElement>(`#splash #${id}`)

function show(id: string, visible: boolean) {
  const found = element(id)
  if (found) found.hidden = !visible
}

export const showSpinner = (visible: boolean) => show('main_loader', visible)

/** Shows one row of the splash, which the home page removes in the end. */
export function pagina(name: Row) {
  for (const row of ROWS) show(`tr_${row}`, row === name)
}

export function fail_connessione() {
  showSpinner(false)
  pagina('connessione_assente')
}

export function showLiveLoader() {
  showSpinner(false)
  pagina('download')
}

let creep: ReturnType<typeof setTimeout> | undefined

function setCursor(width: number) {
  element('progress_bar_cursore')?.style.setProperty('width', `${width}px`)
}

/** Keeps the bar moving while nobody knows how much is left. */
function progredisci2(width = 0) {
  if (width > BAR_WIDTH) return
  setCursor(width)
  creep = setTimeout(() => progredisci2(width + 3), 500)
}

export function resetProgress() {
  clearTimeout(creep)
  creep = undefined
  setCursor(0)
}

export function progredisci(loaded: number, total?: number) {
  if (!total) {
    if (creep === undefined) progredisci2()
    return
  }
  clearTimeout(creep)
  const width = (BAR_WIDTH * loaded) / total
  setCursor(width)
  if (loaded === total) progredisci2(width)
}
