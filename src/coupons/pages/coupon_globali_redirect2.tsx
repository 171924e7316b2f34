/*
 * Exports the page that remotePage builds for the name coupon_globali.
 */
import { remotePage } from 'app'

export default remotePage('coupon_globali')
