import { expect, test, vi } from 'vitest'
import { useAuthStore } from '@/core/session/auth'
import { endSession } from '@/core/session/end-session'
import { restartApp } from '@/test-setup'
import { restartSnapshot } from './restart-snapshot'

vi.mock('@/core/session/restart', () => ({ restartAt: vi.fn() }))

test('a snapshot is there for the same user after a restart, until they sign out', () => {
  const begin = (userId: number) => {
    restartApp()
    useAuthStore().userId = userId
    return restartSnapshot('reports', () => ({ opened: [5] }))()
  }
  const hide = () => dispatchEvent(new Event('pagehide'))
  expect(begin(1)).toEqual({})
  hide()
  expect(begin(2)).toEqual({})
  expect(begin(1)).toEqual({ opened: [5] })
  endSession()
  hide()
  expect(begin(1)).toEqual({})
})
