import type { Plugin } from 'vite'

const lists = ['VITE_CUSTOMER_PORTALS', 'VITE_TEST_PORTALS']

/** Stops the build at a setting that would keep the app from starting. */
export function checkSettings(): Plugin {
  return {
    name: 'check-settings',
    configResolved({ env }) {
      for (const name of lists) {
        try {
          JSON.parse(env[name] || '[]')
        } catch {
          throw new Error(`The build setting ${name} must be valid JSON`)
        }
      }
      if (/[/\s]/.test(env.VITE_PORTAL_HOST ?? '')) {
        throw new Error(
          'The build setting VITE_PORTAL_HOST must be a host without a path, as portal.example',
        )
      }
    },
  }
}
