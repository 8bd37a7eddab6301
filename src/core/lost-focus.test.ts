import { expect, test, vi } from 'vitest'
import { trackFocus, focusInstead } from './lost-focus'

trackFocus()

const find = (selector: string) => document.querySelector<HTMLElement>(selector)!
const focused = () => document.activeElement?.id

function open() {
  document.body.innerHTML = `
    <ion-app><div class="ion-page"><h1 id="title">Команда</h1>
      <section id="list"><div><ul>
        <li id="first"><button></button></li>
        <li id="second"><button id="cross"></button><button id="send"></button></li>
        <li id="third"></li>
      </ul></div></section>
      <article id="prize"><button id="remove"></button></article>
      <article id="next"></article>
      <div id="banner"><button id="close"></button></div>
    </div></ion-app>`
}

test.for([
  ['a button', '#cross', ['#cross'], 'second'],
  ['a row', '#cross', ['#second'], 'third'],
  ['the last row', '#cross', ['#third', '#second'], 'first'],
  ['the list', '#cross', ['ul'], 'list'],
  ['a card', '#remove', ['#prize'], 'next'],
  ['an element without a role', '#close', ['#banner'], 'title'],
] as const)('%s is removed: the nearest element gets the focus', async ([, from, gone, to]) => {
  open()
  find(from).focus()
  for (const selector of gone) find(selector).remove()
  await vi.waitFor(() => expect(focused()).toBe(to))
  // The attribute that made it focusable is removed again.
  find('#title').focus()
  expect(find(`#${to}`).hasAttribute('tabindex')).toBe(to === 'title')
})

test('a disabled button gets the focus back, unless the user has moved it', async () => {
  open()
  const send = find('#send') as HTMLButtonElement
  send.focus()
  send.disabled = true
  send.blur()
  await vi.waitFor(() => expect(focused()).toBe('second'))
  send.disabled = false
  await vi.waitFor(() => expect(focused()).toBe('send'))

  find('#cross').focus()
  await focusInstead(() => find('#close'))
  expect(focused()).toBe('cross')
  send.remove()
  await focusInstead(() => null)
  expect(focused()).toBe('cross')
})

test('a row that moves keeps the focus, unless it is out of view or the user has tapped beside it', async () => {
  open()
  const pause = () => new Promise((go) => setTimeout(go, 10))
  find('#cross').focus()
  find('ul').append(find('#second'))
  await pause()
  expect(focused()).toBe('cross')

  find('#send').focus()
  find('#send').getBoundingClientRect = () => new DOMRect(0, -800, 300, 80)
  find('ul').append(find('#second'))
  await pause()
  expect(document.activeElement).toBe(document.body)

  find('#cross').focus()
  find('#cross').blur()
  await pause()
  find('ul').prepend(find('#second'))
  await pause()
  expect(document.activeElement).toBe(document.body)
  // As a window that is closed by a tap beside it.
  find('#second').remove()
  await pause()
  expect(focused()).toBe('third')
})
