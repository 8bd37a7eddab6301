/** Widths of the letters in thousandths of their size. */
const letters: Record<number, string> = {
  278: ' !,./:;',
  333: '()-',
  355: '"',
  365: 'г',
  438: 'к',
  458: 'зт',
  500: 'сух',
  510: 'э',
  521: 'чь',
  531: 'в',
  542: 'Гпя',
  552: 'н',
  556: '0123456789?«»–аеёор',
  559: 'ий',
  573: 'бц',
  583: 'Кдл',
  604: 'З',
  611: 'Т',
  625: 'ъ',
  635: 'У',
  656: 'БЛЬ',
  667: 'АВЕЁРХЧ',
  669: 'ж',
  677: 'Д',
  688: 'м',
  719: 'ИЙПЭы',
  722: 'НСЯ',
  740: 'Ц',
  750: 'ю',
  760: 'Ф',
  778: 'О',
  792: 'Ъ',
  802: 'ш',
  823: 'фщ',
  833: 'М',
  885: 'Ы',
  889: '%',
  917: 'Ш',
  923: 'Ж',
  938: 'Щ',
  1000: '—',
  1010: 'Ю',
  1073: '№',
}

const widths = new Map(
  Object.entries(letters).flatMap(([width, all]) =>
    [...all].map((letter) => [letter, Number(width)] as const),
  ),
)
const alphabet = [...widths.keys()]

const hex = (value: number, digits: number) => value.toString(16).padStart(digits, '0')

/** A standard PDF font with its own character encoding. */
const font = `<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /FirstChar 0 /LastChar ${alphabet.length - 1}
/Widths [${[...widths.values()].join(' ')}]
/Encoding << /Type /Encoding /Differences [0 ${alphabet.map((letter) => `/uni${hex(letter.charCodeAt(0), 4).toUpperCase()}`).join(' ')}] >> >>`

const known = (text: string) => [...text].filter((letter) => widths.has(letter))
const encoded = (text: string) =>
  known(text)
    .map((letter) => hex(alphabet.indexOf(letter), 2))
    .join('')
const widthOf = (text: string, size: number) =>
  known(text).reduce((sum, letter) => sum + widths.get(letter)!, 0) * (size / 1000)

function wrap(text: string, size: number, width: number): string[] {
  const lines = ['']
  for (const word of text.split(' ')) {
    const longer = `${lines.at(-1)} ${word}`.trim()
    if (widthOf(longer, size) > width && lines.at(-1)) lines.push(word)
    else lines[lines.length - 1] = longer
  }
  return lines
}

interface PdfPage {
  title: string
  paragraphs: string[]
}

const page = { width: 595, height: 842, margin: 64 }

function drawPage({ title, paragraphs }: PdfPage, number: number): string {
  const parts: string[] = []
  let y = page.height - page.margin
  const write = (text: string, size: number) => {
    for (const line of wrap(text, size, page.width - 2 * page.margin)) {
      y -= size * 1.45
      parts.push(
        `BT /F1 ${size} Tf 1 0 0 1 ${page.margin} ${y.toFixed(1)} Tm <${encoded(line)}> Tj ET`,
      )
    }
    y -= size
  }
  parts.push('0.06 0.46 0.51 rg', `0 ${page.height - 12} ${page.width} 12 re f`)
  write(title, 24)
  parts.push('0.1 0.12 0.14 rg')
  for (const paragraph of paragraphs) write(paragraph, 13)
  y = page.margin
  write(String(number), 11)
  return parts.join('\n')
}

/** A plain text document. Characters outside the encoding are left out. */
export function pdfDocument(pages: PdfPage[]): ArrayBuffer {
  const kids = pages.map((_page, i) => `${4 + 2 * i} 0 R`)
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R /Lang (ru) >>',
    `<< /Type /Pages /Kids [${kids.join(' ')}] /Count ${pages.length} /MediaBox [0 0 ${page.width} ${page.height}] /Resources << /Font << /F1 3 0 R >> >> >>`,
    font,
    ...pages.flatMap((content, i) => {
      const drawn = drawPage(content, i + 1)
      return [
        `<< /Type /Page /Parent 2 0 R /Contents ${5 + 2 * i} 0 R >>`,
        `<< /Length ${drawn.length} >>\nstream\n${drawn}\nendstream`,
      ]
    }),
  ]
  let text = '%PDF-1.7\n'
  const places = objects.map((object, i) => {
    const place = text.length
    text += `${i + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const end = text.length
  text += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${end}\n%%EOF\n`
  return new TextEncoder().encode(text).buffer
}
