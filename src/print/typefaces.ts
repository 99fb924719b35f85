import { create, type Font } from 'fontkit'
import { type TextStyle, textBaseline } from '#domain/layout'
import { letterGroup, named, packagedFont } from './font-packages'

interface Face {
  name: string
  /** How far below its upper edge a line of type stands, in relation to its height. The same for borrowed letters. */
  baseline: number
  /** Size of its type in a line of a typewriter, whose letters are 0.6 times as wide as the line is high. */
  scale?: number
}

/** The typefaces of scripts, as whoever exports chooses them. */
const typewriters = {
  courier_prime: { name: 'courier-prime', baseline: textBaseline(undefined) },
  courier_prime_sans: { name: 'courier-prime-sans', baseline: 0.78 },
  lmm: { name: 'latin-modern-mono', baseline: 0.78, scale: 0.6 / 0.525 },
  noto_cjk: { name: 'noto-sans-mono', baseline: 0.82 },
} satisfies Record<string, Face>

export type Typewriter = keyof typeof typewriters

/** The typefaces of prose and of what the application says itself, as formats and sheets call them. */
const proportionalFaces: Readonly<Record<string, Face>> = {
  Inter: { name: 'inter', baseline: 0.86 },
  'Public Sans': { name: 'public-sans', baseline: textBaseline('Public Sans') },
}

/** Typefaces that no package has. */
const ownFiles = import.meta.glob<string>('../../fonts/*/*.otf', {
  query: '?inline',
  import: 'default',
})

const styleName = ({ bold, italic }: TextStyle) =>
  bold ? (italic ? 'bold-italic' : 'bold') : italic ? 'italic' : 'regular'

const ownFonts = new Map<string, Font>()

async function openOwnFonts(face: string): Promise<void> {
  for (const [path, load] of Object.entries(ownFiles)) {
    const key = path.split('/').slice(-2).join('/').replace('.otf', '')
    if (!key.startsWith(`${face}/`) || ownFonts.has(key)) continue
    const content = Buffer.from((await load()).replace(/^.*?,/, ''), 'base64')
    ownFonts.set(key, named(create(content) as Font, key.replace('/', '-')))
  }
}

/** They lend a text the letters that its own typeface doesn't have. The first that has one does. */
const lenders = [
  'noto-sans-mono',
  'noto-emoji',
  'noto-sans-arabic',
  'noto-sans-hebrew',
  'noto-sans-thai',
  'noto-sans-devanagari',
]

/** The same ideograph is drawn differently from country to country: the text's other letters tell which it is from. */
const eastAsian = ['noto-sans-jp', 'noto-sans-kr', 'noto-sans-sc', 'noto-sans-tc']
const scripts: readonly [letters: RegExp, face: string][] = [
  [/[\u3040-\u30ff]/, 'noto-sans-jp'],
  [/[\uac00-\ud7a3]/, 'noto-sans-kr'],
  [/\p{Script=Han}/u, 'noto-sans-sc'],
]

/** Letters that the main font of every typeface has for certain; most texts need no closer look. */
const commonText = /^[ -~\u00a0-\u00ff\u2013\u2014\u2018\u2019\u201c\u201d\u2026]*$/

const keycap = '\u20e3'

/** A digit in a key is one picture, which only a typeface of pictures has. */
const letters = /[\d#*]\u20e3|./gsu

/** What only chooses between pictures that no typeface here has. */
const undrawn = /\p{Emoji_Modifier}|\p{Variation_Selector}/gu

/** Eighths of a page, which no typeface here has as one sign. */
const withPlainFractions = (text: string) =>
  text.replace(/(\d?)([\u2150-\u215e])/g, (_, whole: string, sign: string) => {
    const fraction = sign.normalize('NFKC').replace('\u2044', '/')
    return whole ? `${whole} ${fraction}` : fraction
  })

/** Raised and lowered signs, which most typefaces here lack: the plain ones are drawn smaller for them. */
const smallSigns: Readonly<Record<string, 'raised' | 'lowered'>> = Object.fromEntries([
  ...Array.from('⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾ⁿⁱ', (sign) => [sign, 'raised']),
  ...Array.from('₀₁₂₃₄₅₆₇₈₉₊₋₌₍₎ₐₑₒₓₕₖₗₘₙₚₛₜ', (sign) => [sign, 'lowered']),
])

/** Letters that join or stand over each other: they have no cells. */
const joinedLetters = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Thai}\p{Script=Devanagari}]/u

export const keepsToCells = (text: string): boolean => !joinedLetters.test(text)

export interface TypeChoice {
  typeface?: string
  typewriter?: Typewriter
}

export interface FontPiece {
  text: string
  font: Font
  /** The letters are of another typeface, which may not be as wide. */
  isBorrowed?: boolean
  /** They are smaller than the others and stand beside their line. */
  small?: 'raised' | 'lowered'
}

/** Finds the fonts for a text's letters. */
export class TypeCase {
  readonly baseline: number
  readonly scale: number
  /** Every letter has a cell of the same width. */
  readonly isTypewriter: boolean
  private readonly places = new Map<string, (style: TextStyle) => Font>()

  private constructor(
    private readonly face: Face,
    private readonly lenders: readonly string[],
  ) {
    this.isTypewriter = !Object.values(proportionalFaces).includes(face)
    this.baseline = face.baseline
    this.scale = face.scale ?? 1
  }

  /** `typeface`: that of prose, by the name in its format. */
  static async open(texts: readonly string[], { typeface, typewriter = 'courier_prime' }: TypeChoice) {
    const face = proportionalFaces[typeface ?? ''] ?? typewriters[typewriter]
    await openOwnFonts(face.name)
    const first = scripts.find(([letters]) => texts.some((text) => letters.test(text)))
    return new TypeCase(face, [...lenders, ...(first ? [first[1]] : []), ...eastAsian])
  }

  private ownFont(style: TextStyle): Font {
    const { name } = this.face
    return ownFonts.get(`${name}/${styleName(style)}`) ?? packagedFont(name, 'latin', style)
  }

  private find(letter: string): (style: TextStyle) => Font {
    const code = (letter.endsWith(keycap) ? keycap : letter).codePointAt(0)!
    const own = this.ownFont.bind(this)
    if (own({}).hasGlyphForCodePoint(code)) return own
    for (const face of [this.face.name, ...this.lenders]) {
      // The tables promise a little more than there is.
      const group = letterGroup(face, code)
      if (group && packagedFont(face, group, {}).hasGlyphForCodePoint(code))
        return (style) => packagedFont(face, group, style)
    }
    return own
  }

  /** The text in pieces that have one font each. */
  pieces(text: string, style: TextStyle): FontPiece[] {
    if (commonText.test(text)) return [{ text, font: this.ownFont(style) }]
    const pieces: FontPiece[] = []
    for (const [letter] of withPlainFractions(text.normalize('NFC').replace(undrawn, '')).matchAll(letters)) {
      const last = pieces.at(-1)
      if (last && /^[\p{M}\u200d]/u.test(letter)) {
        last.text += letter
        continue
      }
      const place = this.places.get(letter) ?? this.find(letter)
      this.places.set(letter, place)
      const font = place(style)
      const small = font.hasGlyphForCodePoint(letter.codePointAt(0)!) ? undefined : smallSigns[letter]
      const drawn = small ? letter.normalize('NFKC') : letter
      if (last?.font === font && last.small === small) last.text += drawn
      else pieces.push({ text: drawn, font, isBorrowed: font !== this.ownFont(style), small })
    }
    return pieces
  }
}
