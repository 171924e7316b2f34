import { friendsPage } from 'app'

/** One of them, with what has happened on it. */
export default friendsPage({ isDetail: true })
