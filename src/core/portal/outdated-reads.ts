import { elapsedSince } from '@/core/elapsed'
import type { PortalRequest, PortalResponse } from './http'

/** The reads of records that wait for an answer, and whether a write has changed the record meanwhile. */
const reads = new Map<PortalRequest, boolean>()

/**
 * Reads a record again if a write to it was answered first: on a slow network the read's answer may be from before
 * the write, and would show the record as it was.
 */
export async function readCurrent(
  request: PortalRequest,
  send: () => Promise<PortalResponse>,
): Promise<PortalResponse> {
  try {
    // Three times at most: a form that saves each change would hold up its page.
    for (let times = 1; ; times += 1) {
      reads.set(request, false)
      const response = await send()
      if (!reads.get(request) || times === 3) return response
    }
  } finally {
    reads.delete(request)
  }
}

let writtenAt = 0
/** Time since the last write, in milliseconds. Any page that was loaded before may be out of date. */
export const sinceLastWrite = () => elapsedSince(writtenAt)

/** The portal has, or may have, saved a write: to the address of its record, or to one below. */
export function markOutdatedReads({ url, method }: PortalRequest): void {
  // Not after GETs that write: one reports every 30 seconds that the user is active.
  if (method !== 'GET') writtenAt = Date.now()
  for (const read of reads.keys()) {
    if (`${url}/`.startsWith(`${read.url}/`)) reads.set(read, true)
  }
}
