import { expect, test } from 'vitest'
import { picture } from '../pictures'
import { DISHES, INGREDIENTS } from './menu'

test('every dish and every ingredient has a picture of its own', () => {
  const names = [
    ...[...DISHES.keys()].map(id => `dish-${id}.svg`),
    ...INGREDIENTS.map(({ id }) => `ingredient-${id}.svg`),
  ]
  const pictures = names.map(name => picture(name)?.toString() ?? '')
  // A number that is none, or an attribute that is there twice: browsers show nothing at all.
  for (const [i, svg] of pictures.entries())
    expect([
      names[i],
      /^<svg.*<\/svg>$/.test(svg),
      svg.match(/NaN|undefined|<[^>]* ([\w-]+)="[^>]* \1="/)?.[0],
    ]).toEqual([names[i], true, undefined])
  expect(new Set(pictures).size).toBe(names.length)
  expect([picture('dish-999.svg'), picture('ingredient-0.svg')]).toEqual([undefined, undefined])
})

test('a dish names the allergens of all that is in it', () => {
  const of = (nome: string) =>
    [...DISHES.values()].find(dish => dish.nome === nome)?.allergens.map(({ content }) => content)
  expect(of('Marinara')).toEqual(['Glutine'])
  expect(of('Mortadella e pistacchio')).toEqual(['Glutine', 'Latte', 'Frutta a guscio'])
  expect(of('Chinotto')).toEqual([])
})
