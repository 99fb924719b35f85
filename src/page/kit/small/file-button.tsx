import { useRef } from 'react'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'

export interface UiFileButtonProps extends Omit<UiKitButtonProps, 'onClick' | 'event'> {
  /** Types or endings. */
  accept?: string
  onFile?: (file: File) => void
  /** In its place: several can be chosen at once. */
  onFiles?: (files: File[]) => void
}

/** A button that asks for a file, or for several. */
export function UiFileButton({ accept, onFile, onFiles, ...button }: UiFileButtonProps) {
  const input = useRef<HTMLInputElement>(null)
  return (
    <>
      <UiKitButton variant="outline" {...button} onClick={() => input.current?.click()} />
      <input
        ref={input}
        type="file"
        hidden
        accept={accept}
        multiple={onFiles !== undefined}
        onChange={({ target }) => {
          const files = [...(target.files ?? [])]
          // The same file can be chosen again.
          target.value = ''
          if (!files[0]) return
          onFile?.(files[0])
          onFiles?.(files)
        }}
      />
    </>
  )
}
