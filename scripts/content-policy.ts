import { createHash } from 'node:crypto'
import type { Plugin } from 'vite'
import { isLoopback } from '../src/core/portal/address.ts'

/** Only portals on this machine are called by http. */
function localPortals({ VITE_PORTAL_HOST, VITE_CUSTOMER_PORTALS }: Record<string, string>) {
  const customers = JSON.parse(VITE_CUSTOMER_PORTALS || '[]') as { api: string }[]
  return [VITE_PORTAL_HOST ?? '', ...customers.map(({ api }) => api)]
    .filter(isLoopback)
    .map((host) => `http://${host}`)
}

function policyFor(env: Record<string, string>, inline: string[]): string {
  // The user may choose any portal, and articles embed pictures and players of any host.
  const web = ["'self'", 'https:', ...localPortals(env)].join(' ')
  const hashes = inline.map(
    (code) => `'sha256-${createHash('sha256').update(code).digest('base64')}'`,
  )
  const isOpen = env.VITE_ANY_PORTAL_SCRIPTS === 'true'
  return Object.entries({
    'default-src': "'self'",
    // Allows the page's inline scripts and what they load. 'self' is for browsers without "strict-dynamic",
    // WebAssembly for the PDF viewer's pictures.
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
 * Writes the content security policy into the built page. It trusts no host, as users can upload files to the
 * portal's: an inline script, allowed by its hash, loads the app.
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
