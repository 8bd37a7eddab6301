import type { Editor } from 'hugerte'
import { nextTick, onBeforeUnmount, onMounted, ref, shallowRef, watch, type Ref } from 'vue'
import { pictureMark } from '@/core/drafts/files'
import { prefixContentUrls } from '@/core/html/content'
import { useNetworkStore } from '@/core/offline/network'
import { usePlatformStore } from '@/core/portal/platform'
import { showError } from '@/core/portal/show-error'
import { ChunkLoadError } from '@/core/reload'
import { addCommands } from './commands'
import { countCharacters, isTypingRefused } from './limit'
import { engineOptions, type TextEditorProps } from './options'
import { inParagraphs } from './paste'
import { registerInForm } from './pasted'
import { isSimplified } from './simplified'

interface TextEditorEvents {
  ready: () => void
  /** The user has changed the text. */
  changed: (html: string) => void
  /** Called only with a limit. */
  counted: (count: number, hasPictures: boolean) => void
  focused: () => void
  /** Ctrl or Cmd with Enter. */
  submitted: () => void
  entered: () => void
}

/** The text without blank lines at its end: Enter before "Send" leaves one. */
const contentOf = (editor: Editor) =>
  editor.getContent().replace(/((<br ?\/?>|<\/p>\s*<p>)(\s|&nbsp;)*)+<\/p>$/, '</p>')

/** An editor in an element, in sync with the page's `content`. */
export function useTextEditor(
  area: Readonly<Ref<HTMLElement | null>>,
  props: TextEditorProps,
  events: TextEditorEvents,
) {
  const editor = shallowRef<Editor>()
  const count = ref(0)
  const limit = () => props.charLimit ?? 0

  /** The last text that page and editor had in common. */
  let lastContent = props.content
  /** Ignores changes that aren't the user's. */
  let isBusy = false

  /** An empty heading doesn't count as text. */
  const isEmpty = () =>
    !area.value?.textContent?.replaceAll(/[\u200B\uFEFF]/g, '').trim() &&
    !area.value?.querySelector('img, iframe, video, audio, hr, li, td')

  function read() {
    if (!editor.value || !area.value || isBusy) return
    const pictures = props.allowEmoji ? area.value.querySelectorAll('img').length : 0
    count.value = countCharacters(area.value.innerText, pictures)
    if (limit()) events.counted(count.value, pictures > 0)
    const html = isEmpty() ? '' : contentOf(editor.value)
    const isTooLong = limit() > 0 && count.value > limit()
    if (html === lastContent || (props.restrictCharInput && isTooLong)) return
    lastContent = html
    events.changed(html)
  }

  /** The text has elements that a change would remove: the user has to agree first. */
  const isLocked = ref(false)

  const complete = (html: string) => prefixContentUrls(html, usePlatformStore().baseUrl)

  function write(html: string) {
    if (!editor.value) return
    isBusy = true
    // The portal's own editor allows lists in comments.
    const content = props.type === 'default' ? html : inParagraphs(html)
    editor.value.setContent(complete(content))
    editor.value.undoManager.reset()
    lastContent = contentOf(editor.value)
    isLocked.value = props.type === 'default' && isSimplified(html, lastContent)
    isBusy = false
    read()
  }

  function typing(event: InputEvent) {
    const isFull = limit() > 0 && count.value >= limit() && editor.value?.selection.isCollapsed()
    if (isTypingRefused(event.inputType, { isEmpty: isEmpty(), isFull })) event.preventDefault()
  }

  function pressed(event: KeyboardEvent) {
    if (event.key !== 'Enter' || event.isComposing) return
    const isShortcut = event.ctrlKey || event.metaKey
    if (isShortcut && !props.isCtrlEnterActionHyphen) {
      event.preventDefault()
      events.submitted()
    }
    const isLine = props.isCtrlEnterActionHyphen && (isShortcut || event.shiftKey)
    if (props.isEnterActionActive && !isLine) void enter()
  }

  /** The page handles Enter first: after it has sent and cleared the text, the new line must not restore it. */
  async function enter() {
    isBusy = true
    events.entered()
    await nextTick()
    isBusy = false
    read()
  }

  function setup(created: Editor) {
    addCommands(created)
    created.on('beforeinput', typing)
    created.on('keydown', pressed, true)
    created.on('focus', () => events.focused())
    created.on('input change undo redo ExecCommand SetContent', read)
  }

  const hasFailed = ref(false)

  async function start() {
    hasFailed.value = false
    try {
      const { startEngine } = await import('./engine')
      if (!area.value) return
      const started = await startEngine(area.value, engineOptions(props, setup), props.content)
      if (!area.value) return started.remove()
      editor.value = started
    } catch (error) {
      // The engine's code couldn't be loaded.
      hasFailed.value = true
      if (error instanceof ChunkLoadError) showError(error)
      return
    }
    // Lines can only be counted once the text is visible.
    await nextTick()
    write(props.content)
    events.ready()
  }
  let starting: Promise<void> | undefined
  onMounted(() => (starting = start()))
  registerInForm({
    allUploaded: () =>
      editor.value
        ? !area.value?.querySelector('img:is([src^="blob:"], [src^="data:"], [src^="#"])')
        : !props.content.includes(pictureMark('')),
    async uploadPictures() {
      await starting
      await editor.value?.uploadImages()
      // The engine writes the new addresses a moment later.
      await new Promise((resolve) => setTimeout(resolve, 50))
    },
  })
  const network = useNetworkStore()
  watch(
    () => network.isOffline,
    (isOffline) => {
      if (isOffline) return
      if (hasFailed.value) void start()
      // Repeats failed uploads.
      else void editor.value?.uploadImages()
    },
  )
  onBeforeUnmount(() => editor.value?.remove())

  watch(
    () => props.content,
    (content) => {
      // An equal text in other HTML isn't written, so that the caret stays.
      if (content !== lastContent && complete(content) !== complete(lastContent)) write(content)
    },
  )

  watch(limit, read)

  /** Focuses the text, with the caret at its end. */
  async function focus() {
    if (!editor.value) {
      const { activeElement } = document
      await starting
      // The user has gone on meanwhile.
      if (document.activeElement !== activeElement) return
    }
    if (!editor.value) return
    const { dom, selection } = editor.value
    selection.select(editor.value.getBody(), true)
    selection.collapse(false)
    // What is typed at the end of a link would belong to it.
    const place = dom.getParent(selection.getEnd(), 'a')?.parentNode
    if (place) selection.setCursorLocation(place, place.childNodes.length)
    editor.value.focus()
  }

  return { editor, count, focus, hasFailed, isLocked, start }
}
