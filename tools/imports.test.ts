/*
 * Tables of file, target and verdict for both import rules; an import counts as allowed when the
 * rule returns undefined instead of a reason.
 */
import { expect, test } from 'vitest'
import { wrongImport, wrongInBackend } from './imports'

// The verdict depends on who asks: home/pages/home.tsx may import app but not ../tiles, and
// home/tiles.ts may not import app.
test.each([
  ['kernel/http.ts', './files', true],
  ['nav/pages.tsx', '../kernel/http', true],
  ['kernel/http.ts', '../nav/pages', false],
  ['shop/theme.ts', '../home/tiles', false],
  ['home/tiles.ts', '../notifications/badge', true],
  ['home/tiles.ts', '../main/start', false],
  ['home/tiles.ts', 'app', false],
  ['home/pages/home.tsx', 'app', true],
  ['home/pages/home.tsx', '../tiles', false],
  ['kernel/files.ts', '../../host/paths', true],
  ['kernel/files.ts', '../../backend/index', false],
])('%s may import %s: %s', (file, target, allowed) => expect(wrongImport(file, target) === undefined).toBe(allowed))

// The last row takes a detour through ../../backend, which must not hide that card stands before
// desk.
test.each([
  ['desk/desk.ts', '../card/movements', true],
  ['card/movements.ts', '../desk/desk', false],
  ['card/services/credit.ts', '../../desk/desk', true],
  ['card/services/credit.ts', './movements', false],
  ['index.ts', './desk/services/desk', false],
  ['desk/desk.ts', '../index', false],
  ['card/movements.ts', '../../backend/desk/desk', false],
])('below backend, %s may import %s: %s', (file, target, allowed) =>
  expect(wrongInBackend(file, target) === undefined).toBe(allowed),
)
