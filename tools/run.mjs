// The one door to the project: installs what is missing on a new machine, then runs a command of this folder.
// Plain JavaScript, since nothing is installed when it starts.
import { spawn, spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { findBrowser } from './browser.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const command = process.argv[2] ?? 'start'

function stop(message) {
  console.error(message)
  process.exit(1)
}

function shell(program, args) {
  return spawnSync(program, args, { cwd: root, stdio: 'inherit', shell: process.platform === 'win32' }).status === 0
}

function packagesAreInstalled() {
  try {
    const { packages } = JSON.parse(readFileSync(`${root}package-lock.json`, 'utf8'))
    const installed = JSON.parse(readFileSync(`${root}node_modules/.package-lock.json`, 'utf8')).packages
    return Object.entries(packages).every(
      ([name, { version, optional }]) => !name || optional || installed[name]?.version === version,
    )
  } catch {
    return false
  }
}

function installBrowser() {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return false
  console.log('Installing the Chromium browser …')
  const install = name => shell('apt-get', ['install', '-y', '-qq', name])
  // The tests run faster with the second one, and without it as well.
  return shell('apt-get', ['update', '-qq']) && install('chromium') && (install('chromium-headless-shell') || true)
}

const [major, minor] = process.versions.node.split('.').map(Number)
if (major < 20 || (major === 20 && minor < 19)) stop('Lumenpass needs Node.js 20.19 or newer.')
if (!packagesAreInstalled()) {
  console.log('Installing the packages …')
  if (!shell('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']))
    stop('The packages could not be installed: check the network and run "npm ci".')
}
if (command !== 'build' && !findBrowser() && !installBrowser())
  stop('Please install Chromium (Debian: "sudo apt install chromium"), or name a browser of its family in CHROMIUM.')

const child = spawn(process.execPath, ['--import', 'tsx', `${root}tools/${command}.ts`, ...process.argv.slice(3)], {
  cwd: root,
  stdio: 'inherit',
})
child.on('exit', code => process.exit(code ?? 1))
// Ctrl+C reaches the child by itself; it ends when it has cleaned up.
process.on('SIGINT', () => {})
process.on('SIGTERM', () => child.kill())
