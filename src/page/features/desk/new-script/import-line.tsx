import { event, view } from '#page/core'
import { FieldError, takesOver, UiIcon, UiKitButton } from '#page/kit'
import { ImportPicker, importExtensions } from '../../exchange'

interface ImportLineProps {
  /** The file or the link that was chosen. */
  source: string | undefined
  error: string | undefined
  onPick: (file?: File) => void
}

/** What becomes the script, or the button to choose it. */
export const ImportLine = view<ImportLineProps>('desk/import-line', (props, { translate, dispatch }) => {
  const { source, error, onPick } = props
  const drop = () => {
    onPick(undefined)
    dispatch(event('check-import-file', {}))
  }
  return (
    <div className="tw:flex tw:min-h-14 tw:items-center tw:justify-between tw:gap-4 tw:border-b tw:border-border tw:pb-4">
      <span>
        <span className="tw:block tw:font-medium">{translate('new-script.import', 'Import a script?')}</span>
        {error ? (
          <FieldError>{error}</FieldError>
        ) : (
          <span className="tw:text-xs tw:text-faint-foreground">{importExtensions.join(' / ')}</span>
        )}
      </span>
      {source === undefined ? (
        <ImportPicker label={translate('new-script.choose', 'Import')} onPick={onPick} />
      ) : (
        <span ref={takesOver} tabIndex={-1} className="tw:flex tw:min-w-0 tw:items-center tw:gap-2 tw:outline-none">
          <UiIcon icon="phosphor/file-text" className="tw:text-icon" />
          <span className="tw:written tw:truncate">{source}</span>
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/x"
            tooltip={translate('new-script.remove-file', 'Remove file')}
            onClick={drop}
          />
        </span>
      )}
    </div>
  )
})
