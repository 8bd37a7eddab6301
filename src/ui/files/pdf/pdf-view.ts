import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
// oxlint-disable-next-line import/default -- the bundler gives its address
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.mjs?worker&url'
// Needs the module above to be loaded first.
import { EventBus, PDFLinkService, PDFViewer } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import 'pdfjs-dist/legacy/web/pdf_viewer.css'
import { language, t } from '@/core/texts'
import type { PdfSource } from './pdf-source'

GlobalWorkerOptions.workerSrc = workerUrl
const assets = new URL(`${import.meta.env.BASE_URL}pdf/`, document.baseURI).href

const maxZoom = 8

export interface PdfView {
  /** Zooms around a point of the screen. */
  zoomBy: (factor: number, around?: [x: number, y: number]) => void
  /** Switches between the full width and a close view of the point. */
  toggleZoom: (around: [x: number, y: number]) => void
}

interface PdfEvents {
  /** The visible page, from 1. */
  onPage: (page: number) => void
  onPages: (count: number) => void
  /** Undefined: the user cancelled. */
  askPassword: (wasWrong: boolean) => Promise<string | undefined>
}

/** Draws a document into a scroll area with one empty element, until the signal aborts. */
export async function showPdf(
  container: HTMLDivElement,
  source: PdfSource,
  { onPage, onPages, askPassword }: PdfEvents,
  signal: AbortSignal,
): Promise<PdfView> {
  const loading = getDocument({
    ...source,
    cMapUrl: `${assets}cmaps/`,
    standardFontDataUrl: `${assets}standard_fonts/`,
    wasmUrl: `${assets}wasm/`,
    iccUrl: `${assets}iccs/`,
    isEvalSupported: false,
    verbosity: 0,
  })
  loading.onPassword = async (answer: (password: string | Error) => void, reason: number) => {
    answer((await askPassword(reason === 2)) ?? new Error('No password'))
  }
  signal.addEventListener('abort', () => void loading.destroy())
  const pdf = await loading.promise

  const eventBus = new EventBus()
  const linkService = new PDFLinkService({ eventBus })
  const options: ConstructorParameters<typeof PDFViewer>[0] = {
    container,
    eventBus,
    linkService,
    removePageBorders: true,
  }
  const viewer = new PDFViewer(Object.assign(options, { l10n: silent }))
  linkService.setViewer(viewer)

  let fit = 1
  const fitWidth = () => {
    viewer.currentScaleValue = 'auto'
    fit = viewer.currentScale
  }
  let width = container.clientWidth
  const watcher = new ResizeObserver(() => {
    if (width === container.clientWidth) return
    width = container.clientWidth
    fitWidth()
  })
  eventBus.on('pagesinit', () => {
    fitWidth()
    onPages(viewer.pagesCount)
    container.querySelectorAll('.page').forEach((page, i) => {
      page.ariaLabel = t('components.qv-pdf-viewer.page', { page: i + 1 })
    })
    watcher.observe(container)
    signal.addEventListener('abort', () => watcher.disconnect())
  })
  eventBus.on('pagechanging', ({ pageNumber }: { pageNumber: number }) => onPage(pageNumber))
  viewer.setDocument(pdf)
  linkService.setDocument(pdf)

  const zoomBy: PdfView['zoomBy'] = (factor, around) => {
    const { x, y } = container.getBoundingClientRect()
    const origin = around && [around[0] - x, around[1] - y]
    const scale = Math.min(viewer.currentScale * factor, fit * maxZoom)
    if (scale <= fit) fitWidth()
    else viewer.updateScale({ scaleFactor: scale / viewer.currentScale, origin, drawingDelay: 300 })
  }
  return {
    zoomBy,
    toggleZoom: (around) => zoomBy(viewer.currentScale > fit ? 0 : 2.5, around),
  }
}

/** Turns off the viewer's English texts. The few that screen readers need are set above. */
const silent = {
  getLanguage: () => language.value,
  getDirection: () => 'ltr',
  get: async () => '',
  translate: async () => {},
  translateOnce: async () => {},
  destroy: async () => {},
  pause() {},
  resume() {},
}
