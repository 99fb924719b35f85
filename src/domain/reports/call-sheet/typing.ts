import { type Document, emptyRichText, type RichText, richText } from '#domain/document'
import { contentDiffOps, type ParagraphOp } from '#domain/operations'
import { keyText, valueAt } from '#domain/paths'
import { clockText, readClock, readDegrees, setFields, typeWeather } from '#domain/schedule'
import type { Layout } from './layout'
import { customOf } from './layout'
import { setCustom } from './layout-edits'
import type { TypedPlace } from './tables'

type PlaceIn<K extends TypedPlace['in']> = Extract<TypedPlace, { in: K }>

/** When somebody has to be there: 6 and 6 pm stand as 06:00 and 18:00, and "per AD" as it is. */
function callTimeText(text: string): string {
  const read = readClock(text)
  return read === 'unreadable' || read.value === undefined ? text.trim() : clockText(read.value)
}

/** Not said of what is no time at all, such as "per AD": only of digits that can't be one. */
export const isUnread = ({ path, holds }: PlaceIn<'schedule'>, text: string): boolean =>
  holds === 'degrees'
    ? readDegrees(text) === 'unreadable'
    : (holds === 'time' || (path[0] === 'callTimes' && /^[\d:.\s]+$/.test(text))) && readClock(text) === 'unreadable'

/** What somebody types into a cell that the schedule keeps: it stands there for everybody, on each sheet that shows it. */
export function typeIntoSchedule(document: Document, place: PlaceIn<'schedule'>, text: string): ParagraphOp[] {
  const entity = document.paragraphs[place.id]
  // What can't be read is never taken for a time.
  if (!entity || isUnread(place, text)) return []
  const { id, path, holds, date } = place
  if (path[0] === 'weather') {
    const read = holds === 'degrees' ? readDegrees(text) : { value: text.trim() || undefined }
    return read === 'unreadable' ? [] : typeWeather(document, id, { field: path[1]!, value: read.value, date })
  }
  const field = keyText([...path])
  const known = valueAt(entity, [...path])
  if (holds !== 'rich-text') {
    const read = holds === 'time' ? readClock(text) : { value: path[0] === 'callTimes' ? callTimeText(text) : text }
    return read === 'unreadable' || read.value === known ? [] : [setFields(id, { [field]: read.value })]
  }
  const textOps = contentDiffOps((known as RichText | undefined) ?? emptyRichText, richText(text))
  return textOps.length > 0 ? [['change-content', { id, field, textOps }]] : []
}

/** The same for one that stands on the composed page alone. */
export function typeIntoLayout(layout: Layout, { id, path }: PlaceIn<'layout'>, text: string): Layout {
  const [key = '', ...inner] = path
  const put = (value: unknown, [next, ...rest]: readonly string[]): unknown =>
    next === undefined ? text : { ...(value as object | undefined), [next]: put((value as never)?.[next], rest) }
  return setCustom(layout, id, { [key]: put(customOf(layout, id)[key], inner) })
}
