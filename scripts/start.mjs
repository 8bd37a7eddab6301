import { installPackages } from './install.mjs'

installPackages()

const { createServer, loadEnv } = await import('vite')

const server = await createServer({ clearScreen: false, logLevel: 'warn' })

// The stand-in portal runs in this process and starts anew when its files change.
const host = loadEnv('development', server.config.root, 'VITE_').VITE_PORTAL_HOST
const port = Number(host.split(':')[1])
let portal
const current = async () => {
  const { createPortal } = await server.ssrLoadModule('/portal/index.ts')
  if (portal?.from !== createPortal) {
    portal = { from: createPortal, ...open(createPortal({ origin: `http://${host}` })) }
  }
  return portal
}
function open(created) {
  created.world.onMail = ({ to, subject, text }) =>
    console.log(`\nMail to ${to}: ${subject}\n${text}`)
  return { fetch: (request) => created.fetch(request) }
}

const { servePortal } = await server.ssrLoadModule('/portal/serve.ts')
await servePortal({ fetch: async (request) => (await current()).fetch(request) }, port)
await server.listen()

const { exampleSignIn } = await server.ssrLoadModule('/portal/world.ts')
console.log(`
  Quorvane        ${server.resolvedUrls.local[0]}
  Sign in with    ${exampleSignIn.login} / ${exampleSignIn.password}
  Stand-in portal http://${host}
`)
