/** How large people read, where 1 is what browsers begin with. */
export const typeSize = (): number => Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16 || 1

/** A measure that grows with the letters; in pixels at their usual size. */
export const grown = (pixels: number): string => `${pixels / 16}rem`

const line = 24
const finger = 44

/** A line of the board with the gap below it, as `board.css` draws it. */
export const linePitch = (): number => Math.max(line * typeSize(), matchMedia('(pointer: coarse)').matches ? finger : 0)
