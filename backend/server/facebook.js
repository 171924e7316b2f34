// Facebook in the demo's web version: asks which of its people is there, where the real one opens a window of its own.
{
  const PEOPLE = [
    { id: '10158', email: 'chiara.rinaldi@example.com', first_name: 'Chiara', last_name: 'Rinaldi', gender: 'female' },
    { id: '10159', email: 'giulia.ferri@example.com', first_name: 'Giulia', last_name: 'Ferri', gender: 'female' },
    { id: '10160', first_name: 'Davide', last_name: 'Sala', gender: 'male' },
  ]
  let person

  /** Resolves with the number of the answer; the last one is a no, as is Escape. */
  function ask(question, answers) {
    const box = document.createElement('dialog')
    box.style.cssText =
      'border:0;border-radius:12px;padding:24px;width:min(320px,80vw);font:16px/1.5 system-ui;color:#1c1e21;background:#fff'
    box.append(
      question,
      ...answers.map((answer, number) => {
        const button = document.createElement('button')
        button.textContent = answer
        button.style.cssText = `display:block;width:100%;min-height:44px;margin-top:12px;border:0;border-radius:8px;font:inherit;${
          number === answers.length - 1 ? 'background:#e4e6eb;color:inherit' : 'background:#2d5fa8;color:#fff'
        }`
        button.onclick = () => box.close(String(number))
        return button
      }),
    )
    document.body.append(box)
    box.showModal()
    return new Promise(resolve => {
      box.onclose = () => {
        box.remove()
        resolve(Number(box.returnValue || answers.length - 1))
      }
    })
  }

  const status = () =>
    person ? { status: 'connected', authResponse: { userID: person.id } } : { status: 'unknown', authResponse: null }

  window.FB = {
    init() {},
    getLoginStatus: answer => answer(status()),
    async login(answer) {
      const names = PEOPLE.map(({ first_name, last_name }) => `Continua come ${first_name} ${last_name}`)
      person ??= PEOPLE[await ask('Facebook della demo: chi sei?', [...names, 'Annulla'])]
      answer(status())
    },
    api: (_path, _fields, answer) => answer(person ?? { error: { message: 'An access token is required' } }),
    async ui({ href }, answer) {
      answer((await ask(`Condividere ${href} su Facebook?`, ['Condividi', 'Annulla'])) === 0 ? {} : undefined)
    },
  }
}
