import { friendsPage } from 'app'

/** The same as `transazioni_amico_dettagli`, for one shop. */
export default friendsPage({ isDetail: true, isOld: true })
