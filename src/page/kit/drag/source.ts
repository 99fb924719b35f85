import type { DragEvent, FocusEvent, HTMLAttributes, KeyboardEvent } from 'react'
import type { Id } from '#domain/ids'
import { event, type ViewContext } from '#page/core'
import { wasForLostText } from '../keyboard'
import { type Dragged, dragged, dragType } from './dragged'
import { followKeys } from './keys'
import { carryName, carryWhole, type DragPicture } from './picture'
import { followPointer } from './pointer'

export interface DragSource {
  kind: string
  id: Id
  name: string
  /** All that goes along, where several are chosen. */
  ids?: (pressed: { ctrlKey: boolean; metaKey: boolean }) => readonly Id[]
  picture?: DragPicture
  /** Whether the thing itself goes, or a copy. */
  effect?: DataTransfer['effectAllowed']
}

type SourceProps = Pick<
  HTMLAttributes<HTMLElement>,
  'draggable' | 'onDragStart' | 'onKeyDownCapture' | 'onFocusCapture'
> & { 'data-drag'?: Id }

/** A text that was chosen in a row, or in a field, is dragged by itself. */
const isText = (target: EventTarget) => !(target instanceof Element) || target.matches('input, textarea')

/** Links would be dragged by themselves, and lead away from here wherever they are let go. */
const staysHere: SourceProps = {
  draggable: false,
  onDragStart: (dragEvent) => {
    if (!isText(dragEvent.target)) dragEvent.preventDefault()
  },
}

/** By what the keyboard takes a row up: itself, its link, or its grip. Other buttons and fields in it keep their keys. */
const isGrip = ({ target, currentTarget }: KeyboardEvent<HTMLElement> | FocusEvent<HTMLElement>) =>
  target === currentTarget || (target instanceof HTMLElement && target.matches('a, [data-grip]'))

/** What makes an element something that can be dragged, by the pointer and by keys. */
export function dragSource({ dispatch, translate }: ViewContext, source: DragSource | false | undefined): SourceProps {
  if (!source) return staysHere
  const { kind, id, effect = 'move' } = source
  const taken = (pressed: DragEvent | KeyboardEvent): Dragged => {
    const ids = source.ids?.(pressed) ?? [id]
    return { kind, ids, name: ids.length > 1 ? translate('drag.several', '%1 items', [ids.length]) : source.name }
  }
  const begin = (what: Dragged) => {
    dragged.value = what
    dispatch(event('set-ui-value', { key: 'dragging', value: true }))
  }
  const end = () => {
    dragged.value = undefined
    dispatch(event('set-ui-value', { key: 'dragging', value: false }))
  }
  return {
    draggable: true,
    'data-drag': id,
    onDragStart: (dragEvent) => {
      if (isText(dragEvent.target)) return
      const what = taken(dragEvent)
      const { dataTransfer, target } = dragEvent
      dragEvent.stopPropagation()
      // The drag may begin at a link: then the browser has put its address there.
      dataTransfer.clearData()
      dataTransfer.setData('vmp-kind', kind)
      dataTransfer.setData(dragType(kind), what.ids.join(' '))
      dataTransfer.effectAllowed = effect
      const picture = source.picture ?? (what.ids.length > 1 ? carryName : carryWhole())
      picture(dragEvent, what.name)
      followPointer(what, target, () => begin(what), end)
    },
    onFocusCapture: (focusEvent) => {
      if (isGrip(focusEvent)) focusEvent.target.setAttribute('aria-keyshortcuts', 'Space')
    },
    onKeyDownCapture: (keyEvent) => {
      const { key, ctrlKey, metaKey, altKey, shiftKey, currentTarget } = keyEvent
      if (key !== ' ' || ctrlKey || metaKey || altKey || shiftKey || !isGrip(keyEvent) || wasForLostText()) return
      const what = taken(keyEvent)
      if (!followKeys(what, currentTarget, translate, end)) return
      keyEvent.preventDefault()
      keyEvent.stopPropagation()
      begin(what)
    },
  }
}
