/*
 * Puts a text field over a text of the sheet, with the same size, padding and style, so that it
 * can be written in place. What is typed goes through a hook that decides when to send it: words
 * after a short pause, numbers and times when the field is left. The keys for leaving, stepping on
 * and undoing are caught here, while the parent decides which text comes next.
 */
import { type CSSProperties, type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import type { Writable } from '#domain/reports/call-sheet'
import type { BoxPlace } from '#domain/reports/pages'
import { event, view } from '#page/core'
import { cn, shortPause, untilLeft, useTyping } from '#page/kit'

interface WrittenCellProps {
  writable: Writable
  place: BoxPlace
  /** Of the sheet, in points. */
  width: number
  style: CSSProperties
  /** To another text; `below`: the same of the next row. */
  onStep: (to: 'next' | 'previous' | 'below') => void
  /**
   * True after Escape or Enter, false when the field lost the focus.
   */
  onLeave: (byKey: boolean) => void
}

/**
 * Call times are recognised by their path in the schedule. Enter treats them differently from
 * other numbers.
 */
const isTime = ({ place }: Writable) => place.in === 'schedule' && place.path[0] === 'callTimes'

/** A text of the sheet while somebody types into it: it stands where paper has it, in the same letters. */
export const WrittenCell = view<WrittenCellProps>('production/written-cell', (props, { dispatch, translate }) => {
  const { writable, place, width, style, onStep, onLeave } = props
  const { box, name, text } = writable
  const { holds } = writable.place.in === 'schedule' ? writable.place : {}
  const isNumber = isTime(writable) || holds === 'time' || holds === 'degrees'
  const { value, onChange, onBlur, forget } = useTyping(
    text,
    (typed) => dispatch(event('type-on-call-sheet', { place: writable.place, text: typed })),
    // Half a number is another one.
    isNumber ? untilLeft : shortPause,
    isNumber ? 'value' : 'text',
  )
  const field = useRef<HTMLTextAreaElement>(null)
  // Runs once, before the first painting. Focusing doesn't scroll, so that the last line can move
  // the sheet just as far as needed.
  useLayoutEffect(() => {
    field.current?.focus({ preventScroll: true })
    field.current?.select()
    field.current?.scrollIntoView({ block: 'nearest' })
  }, [])
  // Turns points of the sheet into a share of the container's width, so the letters grow with it.
  // At scale 1, 12 points on a sheet of 600 make 100 * 12 / 600 = 2cqw.
  const letters = (points: number) => `${(100 * place.scale * points) / width}cqw`
  const [vertical, horizontal] = typeof box.padding === 'object' ? box.padding : [box.padding ?? 0, box.padding ?? 0]
  // The field can have one look only, so the first run decides. The default covers a text without
  // runs.
  const [{ bold, italic, underline, color } = {}] = box.runs
  const press = (pressed: KeyboardEvent) => {
    const { key, shiftKey, ctrlKey, metaKey } = pressed
    const stop = () => {
      pressed.preventDefault()
      pressed.stopPropagation()
    }
    if (key === 'Escape') {
      stop()
      onLeave(true)
    } else if (key === 'Tab') {
      stop()
      onStep(shiftKey ? 'previous' : 'next')
    } else if (key === 'Enter' && isNumber) {
      stop()
      // In a column of call times Enter goes on to the next row; any other number is finished by
      // it. In words it isn't caught and breaks the line.
      if (isTime(writable)) onStep('below')
      else onLeave(true)
    } else if ((ctrlKey || metaKey) && /^[zy]$/i.test(key)) {
      // Half a number is just dropped. Words count as written first, so that they can be had again.
      if (isNumber && value !== text) stop()
      else onBlur()
      // Comes last, since the words have to be sent before they are forgotten. Unless it was
      // stopped above, the key goes on to whoever handles undo.
      forget()
    }
  }
  return (
    <textarea
      ref={field}
      value={value}
      rows={1}
      aria-label={name || translate('call-sheet.text-on-page', 'Text on the page')}
      onChange={({ target }) => onChange(target.value)}
      onBlur={() => {
        // Sent before the parent hears of it, as the parent may take the field away.
        onBlur()
        onLeave(false)
      }}
      onKeyDown={press}
      className={cn(
        'tw:absolute tw:z-10 tw:block tw:resize-none tw:overflow-hidden tw:border-0 tw:outline-2 tw:outline-mark tw:[font-kerning:none] tw:field-sizing-content',
        box.isWritten ? 'tw:font-[Courier_Prime,monospace]' : 'tw:font-ui tw:tabular-nums',
        color === '#ffffff' ? 'tw:bg-page-foreground tw:text-page' : 'tw:bg-page tw:text-page-foreground',
      )}
      style={{
        ...style,
        height: undefined,
        minHeight: style.height,
        padding: `${letters(vertical)} ${letters(horizontal)}`,
        fontSize: letters(box.size),
        lineHeight: letters(box.leading),
        textAlign: box.align,
        fontWeight: bold ? (box.isWritten ? 700 : 600) : 400,
        fontStyle: italic ? 'italic' : undefined,
        textDecoration: underline ? 'underline' : undefined,
      }}
    />
  )
})
