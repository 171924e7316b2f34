import { methodsPage } from 'app'

/** How a customer pays. */
export default methodsPage()
