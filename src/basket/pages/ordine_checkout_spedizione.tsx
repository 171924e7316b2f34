import { Page } from 'app'

export default class extends Page {
  content() {
    return undefined
  }
}
