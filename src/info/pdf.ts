import { checkname } from '../../host/paths'
import type { FileError } from '../../host/types'
import { apri_ext, browser } from '../kernel/browserFlow'
import { ialert, iconfirm, nessunServizio } from '../kernel/dialogs'
import { env } from '../kernel/env'
import { appRoot, basename, file_download, file_prepara, sharedPath } from '../kernel/files'
import { device, host } from '../kernel/host'
import { nocache } from '../kernel/http'
import { device_platform } from '../kernel/identity'
import { getLocalStorageItem, setLocalStorageItem } from '../kernel/storage'
import { l, option } from '../kernel/texts'
import { dialog } from '../nav/wait'
import { isName } from './names'

const TYPE = 'application/pdf'
const READER = 'market://details?id=com.adobe.reader'
const NO_RIGHTS = (app: string) =>
  `Per visualizzare questo PDF autorizza l'app ${app} a leggere e scrivere file.
Per farlo recati nelle impostazioni del tuo telefono e modifica le autorizzazioni concesse all'app ${app} .
Ti invitiamo a controllare anche i permessi dell'app che usi per visualizzare i file PDF (es. Adobe Acrobat, Drive PDF, Polaris)`

type PdfOptions = {
  /** The `ProgressCircle` that shows the download. */
  circle?: string
  /** With false the document is only kept on the device. */
  apri_dopo?: boolean
  /** For documents that are looked at once. */
  temporary?: boolean
}

const running = new Map<string, Promise<boolean>>()

/**
 * Opens a PDF of the server, from its copy on the device while that is current. Answers whether it worked; when it did
 * not, the user has been told. A second tap joins the first.
 */
export function apri_pdf(address: string, options: PdfOptions = {}): Promise<boolean> {
  const key = `${options.apri_dopo ?? true} ${address}`
  const opening = running.get(key) ?? getAndOpen(address, options).finally(() => running.delete(key))
  running.set(key, opening)
  return opening
}

async function getAndOpen(address: string, options: PdfOptions): Promise<boolean> {
  const { circle = 'pdf_wrapper', apri_dopo = true, temporary = false } = options
  if (!/^https?:/i.test(address)) {
    void nessunServizio()
    return false
  }
  if (!host()) {
    void browser(address, { options: '' })
    return true
  }
  const file = nameOf(address)
  const name = `pdf/${temporary ? 'temporary/' : ''}${file}`
  try {
    if (!isName(file) || !(await isCurrent(name, address))) {
      const onlyShown = !isName(file) || (temporary && device_platform() !== 'Android')
      if (onlyShown && apri_dopo) {
        void browser(address)
        return true
      }
      await file_download(nocache(address), name, { root: 'ext', circle })
      setLocalStorageItem(keyOf(name), versionOf(address))
    }
  } catch (failure) {
    void sayWhy(failure as FileError)
    return false
  } finally {
    dialog()
  }
  if (apri_dopo) void openPdf(sharedPath(name), address)
  return true
}

/** The device chooses by the name what to do with a file: a page of the server must not open as a part of the app. */
function nameOf(address: string) {
  const name = file_prepara(basename(address))
  return /\.pdf$/i.test(name) ? name : `${name}.pdf`
}

/** The shop has one date for all its documents; two of them may have the same name. */
const versionOf = (address: string) => `${option('pdf_data_modifica')} ${address}`

const keyOf = (name: string) => `pdf_data_modifica/${name}`

const isCurrent = async (name: string, address: string) =>
  getLocalStorageItem(keyOf(name)) === versionOf(address) &&
  (await device()
    .files.read(checkname(sharedPath(name)))
    .catch(() => '')) === 'ok'

function sayWhy({ code }: FileError) {
  if (code === 'missing') return ialert('Risorsa non disponibile..')
  if (code === 'refused' && device_platform() === 'Android')
    return ialert(NO_RIGHTS(appRoot().slice(1)), { title: 'Permessi insufficienti' })
  return ialert(l.controlla_connessione)
}

/** Hands the document to the app that the user reads PDFs with. */
async function openPdf(path: string, address: string) {
  const isOpen = await device()
    .openFile?.(path, TYPE)
    .then(
      () => true,
      () => false,
    )
  if (isOpen) return
  const online = env.PDF_VIEWER_URL ? `${env.PDF_VIEWER_URL}?url=${encodeURIComponent(address)}` : address
  if (device_platform() !== 'Android') return void browser(online)
  const { answer } = await iconfirm(
    'Per leggere questo documento è necessario installare Adobe Reader, o essere connesso a internet.',
    { title: 'ATTENZIONE', buttons: ['Installa Adobe Reader', 'Annulla', 'Leggi online'] },
  )
  if (answer === 1) apri_ext(READER)
  if (answer === 2) void browser(online)
}
