import { useRef } from 'react'
import { UiKitButton, type UiKitButtonProps } from '../button/kit-button'

export interface UiFileButtonProps extends Omit<UiKitButtonProps, 'onClick' | 'event'> {
  /** Types or endings. */
  accept?: string
  onFile: (file: File) => void
}

/** A button that asks for a file. */
export function UiFileButton({ accept, onFile, ...button }: UiFileButtonProps) {
  const input = useRef<HTMLInputElement>(null)
  return (
    <>
      <UiKitButton variant="outline" {...button} onClick={() => input.current?.click()} />
      <input
        ref={input}
        type="file"
        hidden
        accept={accept}
        onChange={({ target }) => {
          const [file] = target.files ?? []
          // The same file can be chosen again.
          target.value = ''
          if (file) onFile(file)
        }}
      />
    </>
  )
}
