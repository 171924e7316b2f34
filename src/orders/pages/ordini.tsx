import { modalPage, SelforderOrdersListModal } from 'app'

/** The customer's orders. */
export default modalPage(SelforderOrdersListModal, () => ({}))
