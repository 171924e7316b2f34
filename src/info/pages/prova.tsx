import { field, ialert, Page, type PlacePrediction, placePredictions } from 'app'

/** For developers: what the online maps make of a text while it is typed. */
export default class Prova extends Page {
  text = ''
  found: PlacePrediction[] = []

  async search() {
    const { text } = this
    const found = await this.live(placePredictions({ input: text }).catch(failure => void ialert(String(failure))))
    if (text === this.text) this.found = found ?? []
  }

  content() {
    return [
      <textarea {...field(this, 'text')} aria-label="Tastiera" onKeyup={this.search} />,
      <ul>
        {this.found.map(({ description }) => (
          <li>{description}</li>
        ))}
      </ul>,
    ]
  }
}
