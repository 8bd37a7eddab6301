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
  /** The writer has changed the text. */
  changed: (html: string) => void
  /** The text was counted; told only when there is a limit. */
  counted: (count: number, hasPictures: boolean) => void
  focused: () => void
  /** Ctrl or Cmd with Enter. */
  submitted: () => void
  entered: () => void
}

/** An editor in an element: its text follows the page's, and the page's follows it. */
export function useTextEditor(
  area: Readonly<Ref<HTMLElement | null>>,
  props: TextEditorProps,
  events: TextEditorEvents,
) {
  const editor = shallowRef<Editor>()
  const count = ref(0)
  const limit = () => props.charLimit ?? 0

  /** The text as both sides know it. */
  let lastContent = props.content
  /** Changes are about to follow that aren't the writer's last word. */
  let isBusy = false

  /** A heading without words is no text, either. */
  const isEmpty = () =>
    !area.value?.textContent?.replaceAll(/[\u200B\uFEFF]/g, '').trim() &&
    !area.value?.querySelector('img, iframe, video, audio, hr, li, td')

  function read() {
    if (!editor.value || !area.value || isBusy) return
    const pictures = props.allowEmoji ? area.value.querySelectorAll('img').length : 0
    count.value = countCharacters(area.value.innerText, pictures)
    if (limit()) events.counted(count.value, pictures > 0)
    const html = isEmpty() ? '' : editor.value.getContent()
    const isTooLong = limit() > 0 && count.value > limit()
    if (html === lastContent || (props.restrictCharInput && isTooLong)) return
    lastContent = html
    events.changed(html)
  }

  /** The first change would take away what this editor doesn't know: its writer has to agree first. */
  const isLocked = ref(false)

  const complete = (html: string) => prefixContentUrls(html, usePlatformStore().baseUrl)

  function write(html: string) {
    if (!editor.value) return
    isBusy = true
    // The portal's own editor makes lists of comments, too.
    const content = props.type === 'default' ? html : inParagraphs(html)
    editor.value.setContent(complete(content))
    editor.value.undoManager.reset()
    lastContent = editor.value.getContent()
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

  /** What the page makes of the key comes first: a text that it sends doesn't come back by the new line. */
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
      // The connection broke before the engine had come.
      hasFailed.value = true
      if (error instanceof ChunkLoadError) showError(error)
      return
    }
    // Only a text in view can be counted line by line.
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
      // The engine may still be writing an address that has just come.
      await new Promise((resolve) => setTimeout(resolve, 50))
    },
  })
  const network = useNetworkStore()
  watch(
    () => network.isOffline,
    (isOffline) => {
      if (isOffline) return
      if (hasFailed.value) void start()
      // Pictures that were lost on their way.
      else void editor.value?.uploadImages()
    },
  )
  onBeforeUnmount(() => editor.value?.remove())

  watch(
    () => props.content,
    (content) => {
      // The page may have written the same text in its own way: the caret stays where it is.
      if (content !== lastContent && complete(content) !== complete(lastContent)) write(content)
    },
  )

  watch(limit, read)

  /** The caret stands after the last character. */
  function focus() {
    const { selection } = editor.value ?? {}
    selection?.select(editor.value!.getBody(), true)
    selection?.collapse(false)
    editor.value?.focus()
  }

  return { editor, count, focus, hasFailed, isLocked, start }
}
