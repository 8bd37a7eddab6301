import { getDocument, GlobalWorkerOptions } from 'pdfjs-dist/legacy/build/pdf.mjs'
// oxlint-disable-next-line import/default -- the bundler gives its address
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.mjs?worker&url'
// It takes its parts from the module above, which has to come first.
import { EventBus, PDFLinkService, PDFViewer } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import 'pdfjs-dist/legacy/web/pdf_viewer.css'
import { language, t } from '@/core/texts'
import type { PdfSource } from './pdf-source'

GlobalWorkerOptions.workerSrc = workerUrl
const assets = new URL(`${import.meta.env.BASE_URL}pdf/`, document.baseURI).href

const maxZoom = 8

export interface PdfView {
  /** Makes the pages larger or smaller, around a point of the screen. */
  zoomBy: (factor: number, around?: [x: number, y: number]) => void
  /** Back to the whole width; from there close to the point. */
  toggleZoom: (around: [x: number, y: number]) => void
}

interface PdfEvents {
  /** The page that is read now, from 1. */
  onPage: (page: number) => void
  onPages: (count: number) => void
  /** Nothing: the user gave up. */
  askPassword: (wasWrong: boolean) => Promise<string | undefined>
}

/** Draws a document into a scroll area that holds one empty box, until the signal ends it. */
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

/** The viewer's own texts are English; the few that are heard are set above. */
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
