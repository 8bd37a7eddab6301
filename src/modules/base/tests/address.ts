import type { RouteLocationRaw } from 'vue-router'
import { currentPage } from '@/core/router/current'
import type { Id } from '@/core/store/entities'
import { currentContext } from '@/patterns/materials/material'

/** The id and, if the test was opened from a plan or quest, that context. */
export interface TestAddress {
  id: string
  contextType?: string
  contextId?: string
}

export function currentTest(): TestAddress {
  const { contextType, contextId } = currentContext()
  const id = String(currentPage().params.testId)
  return contextType && contextId ? { id, contextType, contextId } : { id }
}

export function testPage(
  name: 'full-test' | 'test-passing' | 'test-result',
  { id, ...query }: TestAddress,
  resultId?: Id,
): RouteLocationRaw {
  const params = { testId: id, ...(resultId !== undefined && { resultId: String(resultId) }) }
  return { name, params, query: { ...query } }
}
