import { modalPage, SelforderOrderDetailModal } from 'app'

/** One order, by its id. */
export default modalPage(SelforderOrderDetailModal, ({ id }) => ({ id }))
