/*
 * Makes complete HTML pages for a trial bank out of a title and ready markup. `cancelled` uses the
 * same frame for a payment that ends without a charge, and its link takes the customer back to the
 * app, with the reason when there is one.
 */
import { escaped } from '../common/markup'

const STYLE = `
*{box-sizing:border-box}
body{margin:0;min-height:100vh;background:#eef2f6;color:#14283c;font:1rem/1.5 system-ui,sans-serif}
header{display:flex;align-items:center;justify-content:space-between;gap:8px;padding:16px;background:#0f3d5e;color:#fff;font-weight:600}
header small{font-weight:400}
main{max-width:420px;margin:0 auto;padding:16px}
h1{margin:0;font-size:1.25rem}
.sum{margin:0 0 12px;font-size:2.25rem;font-weight:700;line-height:1.2}
dl{display:grid;grid-template-columns:auto 1fr;gap:4px 16px;margin:0 0 12px;padding:12px 16px;border-radius:12px;background:#fff}
dt{color:#52677a}dd{margin:0;text-align:right}
.card{display:flex;flex-direction:column;justify-content:space-between;height:96px;margin-bottom:16px;padding:12px 16px;border-radius:12px;background:linear-gradient(120deg,#0f3d5e,#2d7d8f);color:#fff}
.card b{font-size:1.125rem;letter-spacing:.1em}
button,a{display:flex;align-items:center;justify-content:center;width:100%;min-height:48px;border:0;border-radius:8px;font:600 1rem system-ui,sans-serif;text-decoration:none;cursor:pointer}
button{background:#0f7a5a;color:#fff}
a{margin-top:8px;color:#0f3d5e}
:focus-visible{outline:3px solid #f0a830;outline-offset:2px}
p{text-align:center;color:#52677a}`

/**
 * Title and markup go in as they are, so text from elsewhere has to be escaped by the caller, as
 * `cancelled` does with its own.
 */
export const bankPage = (title: string, markup: string) => `<!doctype html><html lang="it"><meta charset="utf-8">
<meta name="viewport" content="width=device-width"><title>${title}</title><style>${STYLE}</style>
<header>Banca di prova<small>Pagamento sicuro</small></header><main><h1>${title}</h1>${markup}</main></html>`

/** Ends the payment, and tells the app why. */
export function cancelled(text: string, failure?: { message: string; status: number }) {
  // Encoded twice, so one decoding of the query still leaves encoded text: `{` becomes `%7B` and
  // then `%257B`. Without a `failure` the link has no query.
  const data = failure && `?data=${encodeURIComponent(encodeURIComponent(JSON.stringify(failure)))}`
  return bankPage(
    'Pagamento non eseguito',
    `<p>${escaped(text)}<p>Non ti abbiamo addebitato nulla.
<a href="annulla.html${data ?? ''}">Torna al tuo ordine</a>`,
  )
}
