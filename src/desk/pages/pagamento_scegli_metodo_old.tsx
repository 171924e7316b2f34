import { methodsPage } from 'app'

/** The same with the ways that there were before. */
export default methodsPage({ isOld: true })
