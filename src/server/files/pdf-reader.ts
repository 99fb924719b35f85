import type { PDFPageProxy } from 'pdfjs-dist'
import type { PlacedPage } from '#domain/exchange/placed-lines'
import { invalid, Refusal } from '../refusal'

/** Longer than any script; a file can name one page a million times. */
const mostPages = 2000

const failures: Readonly<Record<string, string>> = {
  PasswordException: 'This PDF is locked with a password. Please import one without.',
}

/** Fonts by the names that one document has for them. Only what draws a page knows them, so few pages are drawn. */
class Fonts {
  private readonly looks = new Map<string, { bold: boolean; italic: boolean }>()

  async learn(page: PDFPageProxy, names: readonly string[]): Promise<void> {
    const unknown = [...new Set(names)].filter((name) => !this.looks.has(name))
    if (unknown.length === 0) return
    await page.getOperatorList()
    for (const name of unknown) {
      const font: { name?: string } | null = page.commonObjs.has(name) ? page.commonObjs.get(name) : null
      const own = font?.name ?? ''
      this.looks.set(name, { bold: /bold|black|heavy|-700-/i.test(own), italic: /italic|oblique/i.test(own) })
    }
  }

  look(name: string) {
    return this.looks.get(name)
  }
}

/** Where the text of a PDF stands on its pages. */
export async function readPdfPages(bytes: Uint8Array): Promise<PlacedPage[]> {
  // Half a second of loading that only those wait for who bring a PDF.
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const task = getDocument({
    data: bytes.slice(),
    isEvalSupported: false,
    disableFontFace: true,
    useSystemFonts: false,
    verbosity: 0,
  })
  try {
    const document = await task.promise
    if (document.numPages > mostPages) throw new Refusal('too-large', 'This PDF has too many pages.')
    const pages: PlacedPage[] = []
    const fonts = new Fonts()
    for (let number = 1; number <= document.numPages; number++) {
      const page = await document.getPage(number)
      const { width, height } = page.getViewport({ scale: 1 })
      const { items } = await page.getTextContent()
      // What a typeface has no letter for comes as a control character.
      const texts = items.flatMap((item) => {
        const str = 'str' in item ? item.str.replace(/\p{Cc}+/gu, '') : ''
        return 'str' in item && str.trim() ? { ...item, str } : []
      })
      await fonts.learn(
        page,
        texts.map(({ fontName }) => fontName),
      )
      const pieces = texts.flatMap((item) => {
        const [a, b, , , x, y] = item.transform as number[]
        // What runs across a sheet or up its side is no text of the script.
        if (Math.abs(b!) > 0.01 * Math.abs(a!)) return []
        return {
          text: item.str,
          x: x!,
          y: height - y!,
          width: item.width,
          size: Math.abs(a!),
          ...fonts.look(item.fontName),
        }
      })
      pages.push({ width, height, pieces })
      page.cleanup()
    }
    return pages
  } catch (error) {
    if (error instanceof Refusal) throw error
    const name = error instanceof Error ? error.name : ''
    throw invalid(failures[name] ?? 'This file can’t be read: it is damaged, or no PDF.')
  } finally {
    await task.destroy()
  }
}
