import type { DragEvent, FocusEvent, HTMLAttributes, KeyboardEvent } from 'react'
import type { Id } from '#domain/ids'
import { event, type ViewContext, whenQuiet } from '#page/core'
import { showsFocus, wasForLostText } from '../keyboard'
import { isTaken } from './area'
import { type Dragged, dragged, dragType } from './dragged'
import { carryName, carryWhole, type DragPicture } from './picture'

type Following = typeof import('./following')

/** What follows a drag comes when the page is quiet, or with the first one. */
let following: Following | undefined

async function arrive(go: (those: Following) => void): Promise<void> {
  try {
    following = await import('./following')
    go(following)
  } catch {
    // The next drag asks again.
  }
}
const follow = (go: (those: Following) => void) => (following ? go(following) : void arrive(go))
whenQuiet(() => follow(() => undefined))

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

/**
 * The grip that the keyboard came to by keys. Where a press left it, somebody may be on the way to a text: the space that
 * follows belongs to that.
 */
let reached: EventTarget | undefined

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
      let isOver = false
      target.addEventListener('dragend', () => (isOver = true), { once: true })
      follow(({ followPointer }) => !isOver && followPointer(what, target, () => begin(what), end))
    },
    onFocusCapture: (focusEvent) => {
      const { target } = focusEvent
      reached = isGrip(focusEvent) && showsFocus(target) ? target : undefined
      if (reached) target.setAttribute('aria-keyshortcuts', 'Space')
    },
    onKeyDownCapture: (keyEvent) => {
      const { key, ctrlKey, metaKey, altKey, shiftKey, target, currentTarget } = keyEvent
      if (key !== ' ' || ctrlKey || metaKey || altKey || shiftKey) return
      if (target !== reached || wasForLostText() || !isTaken(kind)) return
      const what = taken(keyEvent)
      keyEvent.preventDefault()
      keyEvent.stopPropagation()
      follow(({ followKeys }) => followKeys(what, currentTarget, translate, () => begin(what), end))
    },
  }
}
