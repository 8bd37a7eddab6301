import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))

function run(command, args, options = {}) {
  // On Windows npm is a script, which needs a shell.
  return spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
    ...options,
  })
}

/** Installs the packages when the lock file has changed since the last time. */
export function installPackages() {
  const stamp = `${root}node_modules/.installed-lock`
  const lock = readFileSync(`${root}package-lock.json`, 'utf8')
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return
  console.log('Installing packages …')
  const command = existsSync(`${root}node_modules`) ? 'install' : 'ci'
  const { status } = run('npm', [
    command,
    '--include=dev',
    '--no-fund',
    '--no-audit',
    '--loglevel=error',
  ])
  if (status !== 0) process.exit(status ?? 1)
  writeFileSync(stamp, readFileSync(`${root}package-lock.json`))
}

/** The first one is made for tests and needs half the processor time of the others. */
const browsers = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
]

/** Returns the journeys' browser: the one named by CHROMIUM or found on the machine. Installs it as root. */
export function findBrowser() {
  const find = () => {
    if (process.env.CHROMIUM) return process.env.CHROMIUM
    for (const name of browsers) {
      const { status, stdout } = spawnSync('which', [name], { encoding: 'utf8' })
      if (status === 0) return stdout.trim()
    }
    return undefined
  }
  const found = find()
  if (found) return found
  if (process.getuid?.() === 0 && spawnSync('which', ['apt-get']).status === 0) {
    console.log('Installing Chromium …')
    const quiet = { stdio: ['ignore', 'ignore', 'inherit'] }
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
    run('apt-get', ['update', '-qq'], quiet)
    for (const name of browsers.slice(0, 2)) {
      if (!find()) run('apt-get', ['install', '-y', '-qq', name], { ...quiet, env })
    }
  }
  return find()
}
