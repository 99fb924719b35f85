import { event, view } from '#page/core'
import { UiFileButton } from '#page/kit'
import { aboutFile } from '../about-file'
import { canImport, importExtensions } from '../import-file'

interface ImportPickerProps {
  label: string
  onPick: (file: File) => void
}

const accepted = importExtensions.map((extension) => `.${extension}`).join(',')

/** A button that asks for a file which can become a script. */
export const ImportPicker = view<ImportPickerProps>(
  'exchange/import-picker',
  ({ label, onPick }, { dispatch, env }) => (
    <UiFileButton
      icon="phosphor/upload-simple"
      label={label}
      // The pickers of native shells know no endings.
      accept={env.native ? 'application/octet-stream' : accepted}
      onFile={(file) => {
        const fileName = file.name
        if (!canImport(fileName)) return dispatch(event('check-import-file', { fileName }))
        void aboutFile(file).then((about) => dispatch(event('check-import-file', { fileName, ...about })))
        onPick(file)
      }}
    />
  ),
)
