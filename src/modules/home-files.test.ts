import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
// oxlint-disable-next-line no-restricted-imports -- the build names files of all modules
import { homeFiles, homeModules } from '../../scripts/home-files'
import { modules } from '.'

const files = Object.values(homeFiles).flat()

test('the build’s lists name what modules show on home', async () => {
  const loaders = modules.flatMap(({ homeWidgets = {}, homeTiles = {}, homeBanner }) => [
    ...Object.values({ ...homeWidgets, ...homeTiles }),
    ...(homeBanner ? [homeBanner] : []),
  ])
  const shown = await Promise.all(
    loaders.map(async (load) => {
      const { default: component } = (await load()) as unknown as { default: { __file: string } }
      return component.__file.replace(/^.*\/src\//, 'src/')
    }),
  )
  expect(files).toEqual(expect.arrayContaining(shown))
  const folders = shown.map((file) => file.split('/').slice(2, 4).join('/'))
  expect(homeModules).toEqual([...new Set(folders)].sort())
  expect(files.filter((file) => file.startsWith('src/') && !existsSync(file))).toEqual([])
})
