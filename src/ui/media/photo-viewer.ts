import PhotoSwipe, { type PhotoSwipeOptions, type SlideData } from 'photoswipe'
import 'photoswipe/style.css'
import { watch } from 'vue'
import './photo-viewer.css'
import { escapeHtml } from '@/core/html/text'
import { useNetworkStore } from '@/core/offline/network'
import { showStatusBar } from '@/core/phone/app'
import { t } from '@/core/texts'
import { coverApp } from './cover-app'
import type { Ending, ImageViewerOptions, PresentationOptions } from './image-viewer'

let viewer: PhotoSwipe | undefined

export interface Photos {
  addresses: readonly string[]
  index: number
  /** As " of " in "3 of 7". */
  separator?: string
}

/** Shows pictures. Does nothing while a viewer is open. */
export function showPhotos(
  { addresses, index, separator = ' / ' }: Photos,
  {
    loop = true,
    showDownload = false,
    menu,
    ending,
    onClosed,
  }: ImageViewerOptions & PresentationOptions,
): void {
  if (viewer) return
  viewer = new PhotoSwipe({
    ...defaultOptions(),
    index,
    loop,
    indexIndicatorSep: separator,
    dataSource: addresses.map((src, i) => ({
      src,
      alt: t('gallery.viewer.picture', { number: i + 1, count: addresses.length }),
    })),
  })
  const openedAt = performance.now()
  viewer.on('pointerDown', (event) => {
    // The second click of a double click on the preview must not close the viewer or zoom in.
    const { pointerType, timeStamp } = event.originalEvent
    if (pointerType === 'mouse' && timeStamp - openedAt < 500) event.preventDefault()
  })
  if (showDownload) addDownload(viewer)
  if (menu) addMenu(viewer, menu)
  if (ending) addEnding(viewer, ending)
  sizeOnceLoaded(viewer)
  reloadLost(viewer)
  // The visible picture's name is the dialog's name.
  viewer.on('change', () => {
    viewer?.element?.setAttribute('aria-label', viewer.currSlide?.data.alt ?? '')
  })
  viewer.on('destroy', () => {
    viewer = undefined
    onClosed?.()
  })
  viewer.init()
  viewer.element?.querySelector('.pswp__counter')?.setAttribute('role', 'status')
  if (viewer.element) coverApp(viewer, viewer.element)
}

function defaultOptions(): PhotoSwipeOptions {
  const openedAt = performance.now()
  return {
    mainClass: 'qv-photo-viewer',
    // The same parent as windows and toasts, so that their z-indexes compare.
    appendToEl: document.querySelector<HTMLElement>('ion-app') ?? document.body,
    // `coverApp` handles keys and focus.
    escKey: false,
    trapFocus: false,
    returnFocus: false,
    bgOpacity: 1,
    allowPanToNext: false,
    pinchToClose: false,
    secondaryZoomLevel: ({ fit }) => fit * 2.5,
    maxZoomLevel: ({ fit }) => fit * 5,
    showAnimationDuration: 200,
    hideAnimationDuration: 200,
    zoomAnimationDuration: 200,
    preloaderDelay: 300,
    tapAction(_place, { timeStamp }) {
      // The second tap of a double tap on the preview must not hide the buttons.
      if (timeStamp - openedAt < 500) return
      const isShown = viewer?.element?.classList.toggle('pswp--ui-visible')
      showStatusBar(isShown !== false)
    },
    errorMsg: t('gallery.viewer.failed'),
    closeTitle: t('gallery.viewer.close'),
    zoomTitle: t('gallery.viewer.zoom'),
    arrowPrevTitle: t('gallery.viewer.previous'),
    arrowNextTitle: t('gallery.viewer.next'),
  }
}

/**
 * The viewer needs the size of a picture before it has loaded. Until then the picture fills the screen, and it
 * can be zoomed afterwards.
 */
function sizeOnceLoaded(viewer: PhotoSwipe): void {
  viewer.addFilter('useContentPlaceholder', () => false)
  viewer.on('loadComplete', ({ slide, content }) => {
    if (!(content.element instanceof HTMLImageElement) || slide.width) return
    const { naturalWidth: width, naturalHeight: height } = content.element
    for (const sized of [slide, content, content.data as SlideData]) {
      Object.assign(sized, { width, height })
    }
    slide.resize()
  })
  // Stops loading pictures that are no longer needed.
  viewer.on('contentDestroy', ({ content: { element } }) => {
    if (element instanceof HTMLImageElement && !element.complete) element.src = ''
  })
}

/** Loads a failed picture again when the user swipes to it and when the network is back. */
function reloadLost(viewer: PhotoSwipe): void {
  const reload = () => {
    // Not `isError()`: the library loads it again by itself, but goes on showing the error.
    const isLost = viewer.currSlide?.container.querySelector('.pswp__error-msg')
    if (isLost) viewer.refreshSlideContent(viewer.currIndex)
  }
  viewer.on('change', reload)
  const stopWatching = watch(() => useNetworkStore().returns, reload)
  viewer.on('destroy', () => stopWatching())
}

function addMenu(
  viewer: PhotoSwipe,
  { title, open }: NonNullable<ImageViewerOptions['menu']>,
): void {
  viewer.on('uiRegister', () => {
    viewer.ui?.registerElement({
      name: 'menu',
      title,
      order: 8,
      isButton: true,
      html: {
        isCustomSVG: true,
        inner:
          '<path d="M16 11a2 2 0 1 1 0-4 2 2 0 0 1 0 4m0 7a2 2 0 1 1 0-4 2 2 0 0 1 0 4m0 7a2 2 0 1 1 0-4 2 2 0 0 1 0 4" id="qv-menu"/>',
        outlineID: 'qv-menu',
      },
      onClick: () => open(viewer.currIndex, () => viewer.close()),
    })
  })
}

function addEnding(viewer: PhotoSwipe, { title, atEnd, onWayBack }: Ending): void {
  viewer.on('uiRegister', () => {
    // After the counter.
    viewer.ui?.registerElement({ name: 'title', order: 6, onInit: (name) => name.append(title) })
    viewer.ui?.registerElement({
      name: 'ending',
      title: atEnd,
      order: 9,
      isButton: true,
      html: escapeHtml(atEnd),
      onInit(button) {
        button.hidden = true
        viewer.on('change', () => {
          const isAtEnd = viewer.currIndex === viewer.getNumItems() - 1
          if (isAtEnd) button.hidden = false
          button.title = button.textContent = isAtEnd ? atEnd : onWayBack
        })
      },
      onClick: () => viewer.close(),
    })
  })
}

function addDownload(viewer: PhotoSwipe): void {
  viewer.on('uiRegister', () => {
    viewer.ui?.registerElement({
      name: 'download',
      title: t('gallery.viewer.download'),
      order: 8,
      isButton: true,
      tagName: 'a',
      html: {
        isCustomSVG: true,
        inner:
          '<path d="M15 7h2v10l4-4 1.4 1.4L16 20.8l-6.4-6.4L11 13l4 4zM9 23h14v2H9z" id="qv-save"/>',
        outlineID: 'qv-save',
      },
      onInit(link) {
        if (!(link instanceof HTMLAnchorElement)) return
        Object.assign(link, { download: '', target: '_blank', rel: 'noopener' })
        viewer.on('change', () => {
          link.href = viewer.currSlide?.data.src ?? ''
        })
      },
    })
  })
}
