/** A plain page of the shop's, with a text and what stands under it as markup. */
export const pageOf = (title: string, markup: string) =>
  `<!doctype html><html lang="it"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title><style>
body{font:1.1rem/1.5 system-ui,sans-serif;max-width:40rem;margin:10vh auto;padding:0 1rem;background:#fbf5ea;color:#33231b}
h1{font-size:1.4em;color:#8c2217}h2{font-size:1em}article{border-top:1px solid #e6d7c0}a{color:#b52d1c;overflow-wrap:anywhere}
button,input,select,textarea{box-sizing:border-box;width:100%;min-height:48px;padding:8px 16px;border:1px solid #e6d7c0;border-radius:8px;background:#fffdf8;color:inherit;font:inherit}
[type=checkbox]{width:24px;min-height:24px;margin:0 12px 0 0;vertical-align:middle;accent-color:#b52d1c}
button{border:0;border-radius:24px;background:#b52d1c;color:#fff;font-weight:600;cursor:pointer}
</style>
<h1>${title}</h1>${markup}</html>`

/** The pages of whoever runs this carry the key of the run on. */
export const keyField = (key: string) => `<input type="hidden" name="chiave" value="${key}">`

export const escaped = (text: string) => text.replace(/[&<>"']/g, sign => `&#${sign.charCodeAt(0)};`)

/** Markup of our own making, for fields that the app shows as such. Any other text in their place is escaped. */
class Markup {
  constructor(readonly text: string) {}
  toJSON() {
    return this.text
  }
}
export type Sentence = string | Markup

export const asMarkup = (text: Sentence) => (text instanceof Markup ? text : new Markup(escaped(text)))

/** What stands in it is text, unless it was made here, too: html`<b>${name}</b>`. */
export const html = (parts: TemplateStringsArray, ...values: Sentence[]) =>
  new Markup(String.raw({ raw: parts }, ...values.map(value => asMarkup(value).text)))

const LONGEST_LINE = 100

/** What somebody has typed, on one line: others read it on their screens, and a printer must not take it for a command. */
export const lineOf = (text: unknown) =>
  String(text ?? '')
    .replace(/\p{Cc}+/gu, ' ')
    .slice(0, LONGEST_LINE)
