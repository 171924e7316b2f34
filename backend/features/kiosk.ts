/*
 * Confirms a totem's registration by its name and stores nothing.
 */
import { api } from '../registry'

api('POST', 'out/totem/register', ({ name }) => ({ message: `${name} è ora un totem del negozio` }))
