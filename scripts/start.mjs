import { installPackages } from './install.mjs'

installPackages()

const appPort = Number(process.env.PORT ?? 8100)
const port = Number(process.env.PORTAL_PORT ?? 8200)
const host = `localhost:${port}`
process.env.VITE_PORTAL_HOST = host
process.env.VITE_MAIL_SERVICE = `http://${host}`
process.env.VITE_MAIL_KEY = 'mock'

const { createServer, runnerImport } = await import('vite')
process.env.VITE_TEST_PORTALS = await testPortals()

/** The mock portal's accounts, which the sign-in page offers. */
async function testPortals() {
  const { module } = await runnerImport('./portal/people.ts')
  const users = Object.entries(module.signIns).map(([name, { login: email, password }]) => ({
    name,
    email,
    password,
  }))
  return JSON.stringify([{ title: 'Тёплый берег', platform: host, users }])
}

const server = await createServer({
  clearScreen: false,
  logLevel: 'warn',
  cacheDir: `node_modules/.vite/${appPort}`,
  server: { port: appPort, strictPort: true },
})

// The mock portal runs in this process and restarts when its files change. Sessions survive that, and while
// a file has an error the last portal keeps running.
let portal
let lastFault
const current = async () => {
  try {
    const { createPortal } = await server.ssrLoadModule('/portal/index.ts')
    if (portal?.from !== createPortal) {
      const lists = process.env.PORTAL_LISTS?.split(',')
      portal = { from: createPortal, ...open(createPortal({ origin: `http://${host}`, lists })) }
    }
    lastFault = undefined
  } catch (error) {
    if (!portal) throw error
    if (lastFault !== error.message) console.error(error)
    lastFault = error.message
  }
  return portal
}
function open({ world, fetch }) {
  if (portal) world.sessions = portal.world.sessions
  world.onMail = ({ to, subject, text }) => console.log(`\nMail to ${to}: ${subject}\n${text}`)
  return { world, fetch }
}

const { servePortal } = await server.ssrLoadModule('/portal/serve.ts')
await servePortal({ fetch: async (request) => (await current()).fetch(request) }, port)
await server.listen()

const { exampleSignIn } = await server.ssrLoadModule('/portal/world.ts')
console.log(`
  Quorvane        ${server.resolvedUrls.local[0]}
  Sign in with    ${exampleSignIn.login} / ${exampleSignIn.password}
  Mock portal     http://${host}
`)
