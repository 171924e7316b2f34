// Facebook in the demo's web version: lets somebody sign in, where the real one opens a window of its own.
{
  // The browser sets document.currentScript only while a script first runs, so the address is read
  // here and not in the functions below, which run later and find it null.
  const { origin } = new URL(document.currentScript.src)
  let person

  /** Resolves with the number of the answer; the last one is a no, as is Escape. */
  function ask(question, answers) {
    const box = document.createElement('dialog')
    // Enter gives the first answer.
    const form = document.createElement('form')
    // With this method a press on a button sends no request: it closes the dialog and puts the
    // button's value into returnValue.
    form.method = 'dialog'
    box.style.cssText =
      'border:0;border-radius:12px;padding:24px;width:min(320px,80vw);font:16px/1.5 system-ui;color:#1c1e21;background:#fff'
    form.append(
      question,
      ...answers.map((answer, number) => {
        const button = document.createElement('button')
        button.textContent = answer
        button.style.cssText = `display:block;width:100%;min-height:44px;margin-top:12px;border:0;border-radius:8px;font:inherit;${
          number === answers.length - 1 ? 'background:#e4e6eb;color:inherit' : 'background:#2d5fa8;color:#fff'
        }`
        button.value = String(number)
        return button
      }),
    )
    box.append(form)
    document.body.append(box)
    box.showModal()
    return new Promise(resolve => {
      // Runs for a button and for Escape alike. Escape leaves returnValue empty, so the last
      // number stands in: 1 for two answers. The first button's "0" is a text with content and so
      // counts as an answer.
      box.onclose = () => {
        box.remove()
        resolve(Number(box.returnValue || answers.length - 1))
      }
    })
  }

  const field = (label, type) => {
    const box = document.createElement('label')
    box.style.cssText = 'display:block;margin-top:12px'
    const input = document.createElement('input')
    input.type = type
    input.style.cssText = 'display:block;box-sizing:border-box;width:100%;min-height:44px;padding:0 8px;font:inherit'
    box.append(label, input)
    return { box, input }
  }

  // Asks until the server knows the person or she gives up, which resolves with undefined. After a
  // "no" it calls itself with the typed name, but the password has to be typed again.
  async function signIn(title = 'Facebook della demo: chi sei?', typed = '') {
    const [name, password] = [field('E-mail o cellulare', 'text'), field('Password', 'password')]
    name.input.value = typed
    const question = document.createElement('div')
    question.append(title, name.box, password.box)
    if ((await ask(question, ['Entra in Facebook', 'Annulla'])) !== 0) return undefined
    const body = new URLSearchParams({ nome: name.input.value, password: password.input.value })
    const answer = await (await fetch(`${origin}/app/webservice/identita.php`, { method: 'POST', body })).text()
    return answer === 'no' ? signIn('Il nome o la password non sono giusti.', name.input.value) : JSON.parse(answer)
  }

  const status = () =>
    person
      ? { status: 'connected', authResponse: { userID: person.id, accessToken: person.accessToken } }
      : { status: 'unknown', authResponse: null }

  window.FB = {
    init() {},
    getLoginStatus: answer => answer(status()),
    async login(answer) {
      // Whoever has signed in is not asked again while the page stands. A failed request or an
      // unreadable answer ends like a cancelled one: person stays undefined and the status is
      // "unknown".
      person ??= await signIn().catch(() => undefined)
      answer(status())
    },
    api: (_path, _fields, answer) => answer(person ?? { error: { message: 'An access token is required' } }),
    async ui({ href }, answer) {
      answer((await ask(`Condividere ${href} su Facebook?`, ['Condividi', 'Annulla'])) === 0 ? {} : undefined)
    },
  }
}
