import { Page, zeltoServerGet } from 'app'

type Wine = { name: string; price: number }
type Section = { title: string; wines: Wine[] }

/** The shop's wine list. */
export default class Vini extends Page {
  sections: Section[] = []

  override async onShown() {
    this.sections = (await this.live(zeltoServerGet<Section[]>('out/shop/wines'))).data
  }

  content() {
    return this.sections.map(({ title, wines }) => [
      <h2 class="titoli">{title}</h2>,
      wines.map(({ name }) => <p>{name}</p>),
    ])
  }
}
