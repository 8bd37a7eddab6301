import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineIcon, type Drawing } from './drawing'
import { firstIcons } from './first'
import { lateIcons } from './late'
import QvIcon from './QvIcon.vue'

/** The end point of each step of a path. */
function* endPoints(path: string) {
  const lengths: Record<string, number> = { m: 2, l: 2, h: 1, v: 1, c: 6, s: 4, q: 4, t: 2, a: 7 }
  let [x, y] = [0, 0]
  let start = [0, 0]
  for (const [, command = '', values = ''] of path.matchAll(/([a-z])([^a-z]*)/gi)) {
    const kind = command.toLowerCase()
    if (kind === 'z') [x = 0, y = 0] = start
    const numbers = (values.match(/-?(\d*\.\d+|\d+)/g) ?? []).map(Number)
    for (let at = 0; at < numbers.length; at += lengths[kind]!) {
      const step = numbers.slice(at, at + lengths[kind]!)
      const relative = command === kind
      const [dx, dy] = relative ? [x, y] : [0, 0]
      if (kind !== 'v') x = dx + step.at(kind === 'h' ? -1 : -2)!
      if (kind !== 'h') y = dy + step.at(-1)!
      if (kind === 'm' && at === 0) start = [x, y]
      yield [x, y] as const
    }
  }
}

test('every icon fits into its view box', () => {
  const drawings: Record<string, Drawing> = { ...firstIcons, ...lateIcons }
  const crooked = Object.entries(drawings).filter(([, drawing]) => {
    const { viewBox, path, markup = '' } = defineIcon(drawing)
    const [, , width = 0, height = 0] = viewBox.split(' ').map(Number)
    const drawn = path ? [path] : Array.from(markup.matchAll(/ d="([^"]+)"/g), ([, d]) => d!)
    const paths = drawn.map((path) => [...endPoints(path)])
    const isInside = ([x, y]: readonly [number, number]) =>
      x > -0.1 && y > -0.1 && x < width + 0.1 && y < height + 0.1
    return !paths.length || paths.some((points) => points.length < 2 || !points.every(isInside))
  })
  expect(crooked.map(([name]) => name)).toEqual([])
})

test('an icon of `late.ts` has its size at once and shows when that file has loaded', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const known = mount(QvIcon, { props: { name: 'heart', width: '16' } })
  const unknown = ['from-the-portal', 'from-the-portal'].map((name) =>
    mount(QvIcon, { props: { name } }),
  )
  expect(known.find('path').exists()).toBe(false)
  expect(known.attributes()).toMatchObject({ width: '16', height: '24px', 'aria-hidden': 'true' })

  await vi.waitFor(() => expect(known.find('path').exists()).toBe(true))
  expect(unknown.map((icon) => icon.find('path').exists())).toEqual([false, false])
  expect(warn).toHaveBeenCalledOnce()
})
