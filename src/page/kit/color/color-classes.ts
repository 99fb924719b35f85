import { isColorName } from './colors'

export interface ColorClasses {
  /** A wash under text. */
  background: string
  /** Words in the colour, dark or light enough to be read. */
  text: string
  border: string
  dot: string
}

/** Names the colour for the classes beside it. */
export const hueClass = (color: string): string => `hue-${isColorName(color) ? color : 'gray'}`

/** The classes of a colour that somebody picked, by day and by night. */
export function colorClasses(color: string): ColorClasses
export function colorClasses(color: string | undefined): ColorClasses | undefined
export function colorClasses(color: string | undefined): ColorClasses | undefined {
  if (color === undefined) return undefined
  const hue = hueClass(color)
  return {
    background: `${hue} hue-background`,
    text: `${hue} hue-text`,
    border: `${hue} hue-border`,
    dot: `${hue} hue-dot`,
  }
}
