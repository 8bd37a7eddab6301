import { build } from 'vite'
import { expect, test, vi } from 'vitest'

test('a release build holds the settings it names and no test accounts', async () => {
  vi.stubEnv('NODE_ENV', 'production')
  vi.stubEnv('VITE_PORTAL_HOST', 'portal.example')
  vi.stubEnv('VITE_TEST_PORTALS', '[{"users":[{"password":"Bereg2024"}]}]')
  vi.stubEnv('VITE_KEY_OF_ANOTHER_PROJECT', 'secret')
  const built = await build({
    configFile: false,
    logLevel: 'silent',
    build: { write: false, lib: { entry: 'src/core/build.ts', formats: ['es'] } },
  })
  const code = JSON.stringify(built)
  expect(code).toContain('portal.example')
  expect(code).not.toMatch(/Bereg2024|secret/)
})
