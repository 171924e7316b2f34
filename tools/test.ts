/*
 * Runs the type check, the linter, the border checks and the tests, and exits with 0 only if all
 * of them pass.
 */
import { spawn } from 'node:child_process'
import { buildAll } from './build'
import { checkImports } from './imports'
import { checkStyles } from './styles'

/** Checks print only what is wrong. Arguments name test files: `npm test -- tests/install.test.ts`. */
const only = process.argv.slice(2)

function run(program: string, ...args: string[]): Promise<boolean> {
  return new Promise(resolve => {
    // A program ended by a signal has the code null, which counts as failed.
    spawn(process.execPath, [`node_modules/${program}`, ...args], { stdio: 'inherit' }).on('exit', code =>
      resolve(code === 0),
    )
  })
}

async function borders() {
  const wrong = [...checkImports(), ...checkStyles()]
  for (const line of wrong) console.error(line)
  return !wrong.length
}

/**
 * These start at once and run beside the build; vitest is started only after the build has
 * finished.
 */
const checks = [run('typescript/bin/tsc', '--noEmit'), run('@biomejs/biome/bin/biome', 'ci', '--colors=off'), borders()]
await buildAll()
const results = await Promise.all([...checks, run('vitest/vitest.mjs', 'run', ...only)])
process.exit(results.every(Boolean) ? 0 : 1)
