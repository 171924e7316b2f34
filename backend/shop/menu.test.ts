/*
 * Checks what the menu derives from its lists: the picture names built from the ids, and the
 * allergens of three dishes, in the order of `ALLERGENS` and down to an empty list.
 */
import { expect, test } from 'vitest'
import { picture } from '../server/pictures'
import { DISHES, INGREDIENTS } from './menu'

test('every dish and every ingredient has its picture', () => {
  const names = [
    ...[...DISHES.keys()].map(id => `dishes/${id}.webp`),
    ...INGREDIENTS.map(({ id }) => `ingredients/${id}.webp`),
  ]
  // Comparing the filtered list with an empty one makes a failure show all missing names at once.
  expect(names.filter(name => !picture(name))).toEqual([])
})

test('a dish names the allergens of all that is in it', () => {
  const of = (nome: string) =>
    [...DISHES.values()].find(dish => dish.nome === nome)?.allergens.map(({ content }) => content)
  expect(of('Marinara')).toEqual(['Glutine'])
  expect(of('Mortadella e pistacchio')).toEqual(['Glutine', 'Latte', 'Frutta a guscio'])
  expect(of('Chinotto')).toEqual([])
})
