/*
 * Opens the home page, with 'no' where a host exists.
 */
import { host } from '../kernel/host'
import { navigate } from '../nav/pages'

export const carica_home = () => navigate('home', host() ? 'no' : undefined)
