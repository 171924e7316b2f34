/*
 * Answers the pictures of the gallery named by `alias`, or an empty string without one.
 */
import { legacy } from '../registry'
import { galleries } from '../shop/galleries'

legacy('cms.php', ({ alias = '' }, { url }) => {
  const immagini = galleries(url)[alias]
  return immagini ? { ultima_modifica: '1', numero: immagini.length, immagini } : ''
})
