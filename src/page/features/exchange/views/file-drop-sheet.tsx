import { view } from '#page/core'
import { UiIcon } from '#page/kit'

/** Lies over the desk while files are held above it. The pointer goes through: the window takes the files. */
export const FileDropSheet = view('exchange/file-drop-sheet', (_props, { subscribe, translate }) => {
  if (!subscribe('file-drag-over?')) return null
  return (
    <div className="tw:pointer-events-none tw:fixed tw:inset-x-2 tw:top-(--top-bar) tw:bottom-2 tw:z-(--z-bar) tw:grid tw:place-items-center tw:rounded-xl tw:border-2 tw:border-dashed tw:border-primary tw:bg-page/90">
      <p className="tw:flex tw:items-center tw:gap-3 tw:text-lg tw:font-semibold">
        <UiIcon icon="phosphor/file-text" size={24} className="tw:text-primary-text" />
        {translate('import.drop', 'Drop files to import...')}
      </p>
    </div>
  )
})
