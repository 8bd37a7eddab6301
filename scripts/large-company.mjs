/**
 * Makes every list in the portal's answers `times` as long, as in a large company. The repeated records
 * differ in their ids only.
 */
export async function enlarge(page, times) {
  if (times <= 1) return
  await page.route('**/api/v1/**', async (route) => {
    if (route.request().method() !== 'GET') return route.fallback()
    const response = await route.fetch()
    const isJson = response.headers()['content-type']?.includes('json')
    if (!isJson) return route.fulfill({ response })
    await route.fulfill({ response, json: enlarged(await response.json(), times) })
  })
}

function enlarged(value, times) {
  if (typeof value !== 'object' || value === null) return value
  // Portals write a list with gaps as a record with numbered keys.
  const keys = Object.keys(value)
  if (!Array.isArray(value) && keys.length > 0 && keys.every((key) => /^\d+$/.test(key)))
    return enlarged(Object.values(value), times)
  if (!Array.isArray(value))
    return Object.fromEntries(
      Object.entries(value).map(([key, part]) => [key, enlarged(part, times)]),
    )
  // Lists inside a record stay short: a person has no thousand photos.
  const isList = value.length > 2 && value.every((item) => item?.id !== undefined)
  if (!isList) return value.map((item) => enlarged(item, times))
  return Array.from({ length: times }, (_, n) =>
    value.map((item) => (n === 0 ? item : { ...item, id: otherId(item.id, n) })),
  ).flat()
}

const otherId = (id, n) => (typeof id === 'number' ? id + n * 1_000_000 : `${id}-${n}`)
