import { escapeHtml } from '@/core/html/text'

/** A page made in a website builder. */
export interface TildaPageData {
  title: string
  /** Addresses of scripts and style sheets, in order. */
  js: string[]
  css: string[]
  html: string
}

/**
 * Makes anchors as "#prices" work, which would otherwise be resolved against the base address on the portal.
 * Runs in the frame.
 */
const anchorFix = `document.addEventListener('DOMContentLoaded', function () {
  document.body.addEventListener('click', function (event) {
    var link = event.target.closest('a[href^="#"]')
    if (link) link.href = document.URL.split('#')[0] + link.getAttribute('href')
  })
})`

/** The page's document. Relative addresses are resolved on the portal. */
export function pageDocument({ title, js, css, html }: TildaPageData, baseUrl: string): string {
  const scripts = js.map(
    (src, i) =>
      `<script id="tildaJS_${i}" type="text/javascript" src="${escapeHtml(src)}"></script>`,
  )
  const styles = css.map(
    (href, i) =>
      `<link id="tildaCSS_${i}" rel="stylesheet" media="all" type="text/css" href="${escapeHtml(href)}">`,
  )
  return [
    `<!doctype html><html><head><title>${escapeHtml(title)}</title>`,
    `<base href="${escapeHtml(baseUrl)}">`,
    ...scripts,
    `<script>${anchorFix}</script>`,
    ...styles,
    `</head><body class="t-body">${html}</body></html>`,
  ].join('')
}
