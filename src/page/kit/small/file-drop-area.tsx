import { type DragEvent, type ReactNode, useState } from 'react'
import { cn } from '../class-names'

interface FileDropAreaProps {
  onFiles: (files: File[]) => void
  /** Types or endings, as a file input takes them; others are not taken. */
  accept?: string
  disabled?: boolean
  className?: string
  children: ReactNode | ((dragging: boolean) => ReactNode)
}

/** Whether a file fits a list such as 'image/png,.pdf,image/*'. */
export const accepts = (accept: string | undefined, { name, type }: Pick<File, 'name' | 'type'>): boolean =>
  accept === undefined ||
  accept.split(',').some((entry) => {
    const wanted = entry.trim().toLowerCase()
    if (wanted.startsWith('.')) return name.toLowerCase().endsWith(wanted)
    return wanted.endsWith('/*') ? type.startsWith(wanted.slice(0, -1)) : type === wanted
  })

/** Takes files that are dropped on it, and lets nobody behind it hear of them. */
export function FileDropArea({ onFiles, accept, disabled = false, className, children }: FileDropAreaProps) {
  const [dragging, setDragging] = useState(false)
  const over = (event: DragEvent) => {
    event.preventDefault()
    event.stopPropagation()
    if (!disabled) setDragging(true)
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: whoever can't drop has a button inside
    <div
      data-slot="file-drop-area"
      data-dragging={dragging || undefined}
      className={cn('tw:transition-colors tw:data-dragging:bg-primary-wash', className)}
      onDragEnter={over}
      onDragOver={over}
      onDragLeave={(event) => {
        if (!event.currentTarget.contains(event.relatedTarget as Node | null)) setDragging(false)
      }}
      onDrop={(event) => {
        event.preventDefault()
        event.stopPropagation()
        setDragging(false)
        const files = [...event.dataTransfer.files].filter((file) => accepts(accept, file))
        if (!disabled && files.length > 0) onFiles(files)
      }}
    >
      {typeof children === 'function' ? children(dragging) : children}
    </div>
  )
}
