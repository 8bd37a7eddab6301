import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { findBrowser, installPackages } from './install.mjs'

/** Runs all checks. `--quick` leaves out the release build and the journeys in the browser. */
const isQuick = process.argv.includes('--quick')
const root = fileURLToPath(new URL('..', import.meta.url))
const failed = []

installPackages()
const browser = isQuick ? undefined : findBrowser()
if (!isQuick && !browser) {
  console.error('The journeys need Chromium: install it, or name it in CHROMIUM.')
  process.exit(1)
}

const bin = (name) => `${root}node_modules/.bin/${name}`

/** Prints the output when the step ends, as others run at the same time; with `isAlone` as it comes. */
function step(name, command, args, { env = {}, isAlone = false } = {}) {
  return new Promise((resolve) => {
    console.log(`… ${name}`)
    const started = Date.now()
    const child = spawn(command, args, {
      cwd: root,
      env: { ...process.env, ...env },
      shell: process.platform === 'win32',
      stdio: isAlone ? 'inherit' : 'pipe',
    })
    let output = ''
    for (const stream of isAlone ? [] : [child.stdout, child.stderr]) {
      stream.on('data', (text) => {
        output += text
      })
    }
    child.on('close', (code) => {
      const seconds = ((Date.now() - started) / 1000).toFixed(1)
      console.log(`\n${code === 0 ? '✓' : '✗'} ${name} (${seconds} s)\n${output.trimEnd()}`)
      if (code !== 0) failed.push(name)
      resolve(code === 0)
    })
  })
}

const checks = [
  step('types', bin('vue-tsc'), ['--noEmit']),
  step('lint', bin('oxlint'), ['--quiet']),
  // The only rule that needs types: a promise that isn't awaited is marked by `void`.
  step('promises', bin('oxlint'), [
    '--type-aware',
    '--allow=all',
    '--deny=typescript/no-floating-promises',
    // The other rules' exceptions belong to the step above.
    '--report-unused-disable-directives-severity=allow',
  ]),
  step('format', bin('oxfmt'), ['--check']),
  step('unit tests', bin('vitest'), ['run']),
]

async function journeys() {
  // The journeys use a release build that talks to the mock portal.
  const env = { CHROMIUM: browser, CI: '1' }
  return (
    (await step('release build', bin('vite'), ['build', '--mode', 'journeys'], { env })) &&
    (await step('journeys', bin('playwright'), ['test'], { env, isAlone: true }))
  )
}

const results = await Promise.all(checks)
// After the other checks: on a busy machine journeys run into their time limits.
if (!isQuick) results.push(await journeys())
const passed = results.filter(Boolean).length
console.log(
  `\nsteps: ${passed} passed, ${failed.length} failed${failed.map((name) => `\n✗ ${name}`).join('')}`,
)
process.exit(failed.length === 0 ? 0 : 1)
