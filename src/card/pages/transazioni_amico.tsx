import { friendsPage } from 'app'

/** The cards of those whom the customer has brought. */
export default friendsPage({})
