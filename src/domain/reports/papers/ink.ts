/*
 * Holds the look that the papers share: their greys and warning colours, the text and picture
 * boxes made from them, and the outlines of small signs. Text boxes start from table defaults,
 * which a caller overrides piece by piece. Colours are strings of the form "#rrggbb", and the
 * thinning at the end depends on that form.
 */
import type { Run, SignOutline } from '#domain/layout'
import type { PictureBox, TextBox } from '../pages'

/** Paper is told apart without any colour: each of these has its own grey. */
export const ink = {
  text: '#212529',
  muted: '#495057',
  faint: '#5b6269',
  line: '#adb5bd',
  rule: '#dee2e6',
  bar: '#212529',
  barText: '#f8f9fa',
  quiet: '#f1f3f5',
  marked: '#dee2e6',
  warn: '#9c3f06',
  over: '#ffa8a8',
  missing: '#ffe066',
} as const

/**
 * Colour, bold and strike belong to runs, the rest to the whole box, so words() has to take them
 * apart.
 */
type TextLook = Partial<Omit<TextBox, 'kind' | 'runs'>> & Pick<Run, 'bold' | 'color' | 'strike'>

/** A text of one look, in the size of tables when nothing else is said. */
export function words(
  text: string | readonly Run[],
  { bold, color = ink.text, strike, ...look }: TextLook = {},
): TextBox {
  const style = { color, ...(bold && { bold }), ...(strike && { strike }) }
  // A run's own keys come last and win: a muted run stays muted in a text of another colour.
  const runs = typeof text === 'string' ? [{ ...style, text }] : text.map((run) => ({ ...style, ...run }))
  return { kind: 'text', runs, size: 9, leading: 11.25, ...look }
}

/** What people wrote. */
export const written = (text: string, look: TextLook = {}): TextBox => words(text, { ...look, isWritten: true })

/**
 * Only the height is given here; the outline brings its own square.
 */
export const sign = (outline: SignOutline, height: number, color: string): PictureBox => ({
  kind: 'picture',
  height,
  picture: { outline, color },
})

/**
 * The square is the side of the field in which the path's coordinates run, so it has to change
 * together with the path.
 */
export const signs = {
  dot: { square: 8, path: 'M0 4a4 4 0 1 0 8 0a4 4 0 1 0-8 0z' },
  velmora: {
    square: 24,
    path: 'M1 3L9.5 3L17.5 21L9 21zM14.88 7.125a4.125 4.125 0 1 0 8.25 0a4.125 4.125 0 1 0-8.25 0z',
  },
  over: {
    square: 256,
    path: 'M128,20A108,108,0,1,0,236,128,108.12,108.12,0,0,0,128,20Zm0,192a84,84,0,1,1,84-84A84.09,84.09,0,0,1,128,212Zm-12-80V80a12,12,0,0,1,24,0v52a12,12,0,0,1-24,0Zm28,40a16,16,0,1,1-16-16A16,16,0,0,1,144,172Z',
  },
  warning: {
    square: 256,
    path: 'M240.26,186.1,152.81,34.23h0a28.74,28.74,0,0,0-49.62,0L15.74,186.1a27.45,27.45,0,0,0,0,27.71A28.31,28.31,0,0,0,40.55,228h174.9a28.31,28.31,0,0,0,24.79-14.19A27.45,27.45,0,0,0,240.26,186.1Zm-20.8,15.7a4.46,4.46,0,0,1-4,2.2H40.55a4.46,4.46,0,0,1-4-2.2,3.56,3.56,0,0,1,0-3.73L124,46.2a4.77,4.77,0,0,1,8,0l87.44,151.87A3.56,3.56,0,0,1,219.46,201.8ZM116,136V104a12,12,0,0,1,24,0v32a12,12,0,0,1-24,0Zm28,40a16,16,0,1,1-16-16A16,16,0,0,1,144,176Z',
  },
} satisfies Record<string, SignOutline>

/**
 * Needs all six digits: "#7758d4" gives 119, 88 and 212, which thinned() at 0.44 turns into
 * "#c3b6ec". A short "#abc" would end in NaN.
 */
const channels = (color: string) => [1, 3, 5].map((start) => Number.parseInt(color.slice(start, start + 2), 16))

/** A colour on white paper, thinned so that words on it can be read. */
export const thinned = (color: string, strength = 0.44): string =>
  `#${channels(color)
    .map((channel) =>
      Math.round(255 - strength * (255 - channel))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`
