import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'
import { isLoopback } from '../src/core/portal/address.ts'

/** A portal on this machine is the only one that is called by http. */
function localPortals({ VITE_PORTAL_HOST, VITE_CUSTOMER_PORTALS }: Record<string, string>) {
  const customers = JSON.parse(VITE_CUSTOMER_PORTALS || '[]') as { api: string }[]
  return [VITE_PORTAL_HOST ?? '', ...customers.map(({ api }) => api)]
    .filter(isLoopback)
    .map((host) => `http://${host}`)
}

function policyFor(env: Record<string, string>, inline: string[]): string {
  // The user may choose any portal, and people's texts hold pictures and players of any host.
  const web = ["'self'", 'https:', ...localPortals(env)].join(' ')
  const hashes = inline.map(
    (code) => `'sha256-${createHash('sha256').update(code).digest('base64')}'`,
  )
  const isOpen = env.VITE_ANY_PORTAL_SCRIPTS === 'true'
  return Object.entries({
    'default-src': "'self'",
    // What the page itself starts runs, and what that loads; the hosts are for browsers that don't know
    // "strict-dynamic". The PDF viewer decodes pictures by WebAssembly.
    'script-src': isOpen
      ? "* data: blob: 'unsafe-inline' 'unsafe-eval'"
      : `'self' 'strict-dynamic' 'wasm-unsafe-eval' ${hashes.join(' ')}`,
    'style-src': `${web} 'unsafe-inline'`,
    'font-src': `${web} data:`,
    'img-src': '* data: blob:',
    'media-src': '* data: blob:',
    'connect-src': `${web} data: blob:`,
    'frame-src': web,
    'worker-src': "'self'",
    'object-src': "'none'",
    'base-uri': "'none'",
    'form-action': "'none'",
  })
    .map(([name, sources]) => `${name} ${sources}`)
    .join('; ')
}

/**
 * Writes the content security policy into the built page. It trusts no host, as people may put files on
 * the portal's: a small script, known by its hash, starts the app, which brings everything else.
 */
export function contentPolicy(): Plugin {
  let env: Record<string, string> = {}
  return {
    name: 'content-policy',
    apply: 'build',
    configResolved: (config) => void (env = config.env),
    transformIndexHtml: {
      order: 'post',
      handler(html) {
        const inline = Array.from(html.matchAll(/<script>(.*?)<\/script>/gs), ([, code]) => code!)
        const policy = `<meta http-equiv="Content-Security-Policy" content="${policyFor(env, inline)}" />`
        return html.replace(/<meta charset[^>]*>/, (charset) => `${charset}\n    ${policy}`)
      },
    },
  }
}
