/*
 * Reads the custom values stored with a widget of a call sheet layout and turns them into values
 * of a known type. Each reader starts from the widget's stored record, checks what it finds, and
 * falls back to nothing or to a usual value. Text styles are laid over the usual style of the
 * widget's name first and checked afterwards.
 */
import type { Id } from '#domain/ids'
import { customOf, type Layout, nameOf } from './layout'
import type { Align, TextStyle, WidgetName } from './widgets'

// Reads what people made of a widget. A value of another kind than expected is none.

export const textIn = (layout: Layout, id: Id, key: string): string | undefined => {
  const value = customOf(layout, id)[key]
  return typeof value === 'string' ? value : undefined
}

/**
 * Only a stored `true` counts; 1 or "true" do not.
 */
export const flagIn = (layout: Layout, id: Id, key: string): boolean => customOf(layout, id)[key] === true

export const columnsOf = (layout: Layout, id: Id): readonly Id[] => {
  const { columns } = customOf(layout, id)
  // Entries that aren't text are dropped before the cut, so they don't use up places among the
  // twelve.
  return Array.isArray(columns)
    ? columns.filter((each): each is Id => typeof each === 'string').slice(0, mostColumns)
    : []
}

export const mostColumns = 12

export const headerOf = (layout: Layout, id: Id, column: Id): string => {
  const headers = customOf(layout, id)['column-headers'] as Record<Id, { header?: unknown } | undefined> | undefined
  const header = headers?.[column]?.header
  return typeof header === 'string' ? header : ''
}

export interface StoredPicture {
  scriptId: Id
  imageKey: string
  width: number
  height: number
}

/**
 * Without both keys there is no picture. A size that is missing, zero, negative or not a number
 * becomes 4 by 3, so width and height can be divided by: [800, 0] gives 4 and 3.
 */
export const pictureOf = (layout: Layout, id: Id): StoredPicture | undefined => {
  const { 'image-key': imageKey, 'script-id': scriptId, 'image-size': size } = customOf(layout, id)
  if (typeof imageKey !== 'string' || typeof scriptId !== 'string') return undefined
  const [width, height] = Array.isArray(size) ? size.map(Number) : []
  const isKnown = width && height && width > 0 && height > 0
  return { scriptId, imageKey, ...(isKnown ? { width, height } : { width: 4, height: 3 }) }
}

/** Shown as its size in points on a screen's page. */
export const baseSize = 16
/**
 * In points, as `baseSize`: a stored size may reach 72 / 16 = 4.5 and is cut there.
 */
const largest = 72
export const textSizes = [8, 9, 10, 11, 12, 14, 16, 18, 22, 26, 32, 40, 48, 56]

/** How a widget's own words look before anybody changes that. */
const usualStyles: Partial<Record<WidgetName, TextStyle>> = {
  ProjectTitle: { 'font-size': 26 / baseSize },
  DayLabel: { align: 'right', 'font-weight': 'semibold', 'font-size': 18 / baseSize },
  ShootingDate: { align: 'right', 'font-size': 12 / baseSize },
  CrewCall: { align: 'center', 'font-weight': 'semibold', 'font-size': 72 / baseSize },
  Callout: { 'font-size': 12 / baseSize },
  Text: { 'font-size': 12 / baseSize },
  CustomTableRow: { 'font-size': 11 / baseSize },
}

/**
 * An entry in `usualStyles` is what gives a widget a text style, so taking one out changes more
 * than its look.
 */
export const hasTextStyle = (name: WidgetName): boolean => usualStyles[name] !== undefined

const isAlign = (value: unknown): value is Align => value === 'left' || value === 'center' || value === 'right'

export interface CompleteStyle {
  align: Align
  weight: 'normal' | 'semibold' | 'bold'
  italic: boolean
  underline: boolean
  color?: string
  /** In relation to `baseSize`. */
  size: number
}

/**
 * Takes any stored style and leaves no field but the color open. A size of 0 or of another type
 * becomes 1, which is 16 points.
 */
const completeStyle = (style: TextStyle): CompleteStyle => {
  const { align, 'font-weight': weight, color, 'font-size': size } = style
  return {
    align: isAlign(align) ? align : 'left',
    weight: weight === 'bold' || weight === 'semibold' ? weight : 'normal',
    italic: style.i === true,
    underline: style.u === true,
    color: typeof color === 'string' ? color : undefined,
    size: typeof size === 'number' && size > 0 ? Math.min(size, largest / baseSize) : 1,
  }
}

export const ownStyleOf = (layout: Layout, id: Id): TextStyle =>
  (customOf(layout, id)['text-style'] as TextStyle | undefined) ?? {}

export const usualStyleOf = (layout: Layout, id: Id): TextStyle => usualStyles[nameOf(layout, id)!] ?? {}

/**
 * A person's own key replaces the usual one before anything is checked. An own `align` that isn't
 * known therefore ends as left, also for a widget that is usually centered.
 */
export const styleOf = (layout: Layout, id: Id): CompleteStyle =>
  completeStyle({ ...usualStyleOf(layout, id), ...ownStyleOf(layout, id) })
