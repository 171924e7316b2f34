/*
 * Removes the stored coupon_autenticati as soon as customerGone is signalled.
 */
import { on } from '../kernel/signals'
import { removeKey } from '../kernel/storage'

on('customerGone', () => removeKey('coupon_autenticati'))
