import { friendsPage } from 'app'

/** The same as `transazioni_amico`, for one shop. */
export default friendsPage({ isOld: true })
