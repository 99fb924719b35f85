/*
 * Turns a dropped or chosen file into a call of `onFile` and a dispatched event. Both ways end in
 * `take`, which checks the file before anybody hears of it. Whether something is dragged over the
 * label isn't kept in the component: the drag handlers open and close a flag under a key made from
 * the input's id, and the subscription brings it back as `dragging`.
 */
import { type DragEvent, type ReactNode, useId } from 'react'
import { type AppEvent, event, type UiKey, view } from '#page/core'
import { cn } from '../class-names'
import { accepts } from '../small/file-drop-area'
import { type Tooltip, useTooltip } from '../tooltip/tip'
import { acceptedImageTypes } from './accepted'

export interface UiImageUploadProps {
  onFile?: (file: File) => void
  /** Dispatched with the file added to its parameters. */
  fileEvent?: AppEvent
  accept?: string
  disabled?: boolean
  /** Nothing can be dropped; choosing a file still works. */
  busy?: boolean
  id?: string
  className?: string
  draggingClassName?: string
  tooltip?: Tooltip
  'aria-label'?: string
  children?: ReactNode | ((state: { dragging: boolean }) => ReactNode)
}

/** Takes one picture, dropped or chosen. */
export const UiImageUpload = view<UiImageUploadProps>('kit/ui-image-upload', (props, context) => {
  const { onFile, fileEvent, accept = acceptedImageTypes, disabled = false, busy = false, children } = props
  const { dispatch, subscribe } = context
  const ownId = useId()
  const id = props.id ?? `image-upload-${ownId}`
  const key: UiKey = ['image-upload', id]
  const dragging = subscribe('ui-flag-open?', key) === true
  const tip = useTooltip(props.tooltip)

  const take = (file: File | undefined) => {
    // The input's `accept` has no say over what is dropped, so the type is checked here for both
    // ways. A drop without files gives undefined and ends here, too.
    if (!file || disabled || !accepts(accept, file)) return
    onFile?.(file)
    // Without an event `name` is undefined and nothing is dispatched. From `['add', { id: 1 }]`
    // comes `['add', { id: 1, file }]`.
    const [name, params] = (fileEvent ?? []) as readonly [name?: string, params?: object]
    if (name) dispatch([name, { ...params, file }] as unknown as AppEvent)
  }
  const still = disabled || busy
  // The browser allows a drop only where dragover is cancelled. Stopping the event keeps drop
  // handlers further out from taking the same file.
  const hold = (event: DragEvent) => {
    event.preventDefault()
    event.stopPropagation()
  }
  return (
    <label
      htmlFor={id}
      aria-label={props['aria-label']}
      className={cn(
        'tw:relative tw:block tw:has-[:focus-visible]:outline-2 tw:has-[:focus-visible]:outline-ring',
        props.className,
        dragging && (props.draggingClassName ?? 'tw:bg-primary-wash'),
      )}
      {...tip}
      onDragOver={(event) => !still && hold(event)}
      onDragEnter={(dragEvent) => {
        if (still) return
        hold(dragEvent)
        if (!dragging) dispatch(event('open-ui-flag', { key }))
      }}
      onDragLeave={(dragEvent) => {
        if (still) return
        hold(dragEvent)
        // Moving onto a child of the label fires dragleave as well; `relatedTarget` is then still
        // inside, and the flag stays open.
        if (!dragEvent.currentTarget.contains(dragEvent.relatedTarget as Node | null))
          dispatch(event('close-ui-flag', { key }))
      }}
      onDrop={(dragEvent) => {
        hold(dragEvent)
        if (still) return
        dispatch(event('close-ui-flag', { key }))
        take(dragEvent.dataTransfer.files[0])
      }}
    >
      <input
        type="file"
        id={id}
        accept={accept}
        disabled={disabled}
        className="tw:sr-only"
        onChange={({ target }) => {
          take(target.files?.[0])
          // The same file can be chosen again.
          target.value = ''
        }}
      />
      {typeof children === 'function' ? children({ dragging }) : children}
    </label>
  )
})
