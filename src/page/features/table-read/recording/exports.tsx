/*
 * Lists the recordings of the current script with their download and delete buttons, or offers to
 * start an export where there are none. The buttons send events that the recording handlers turn
 * into requests. Deleting and starting are offered just to those who can edit the topic, and a
 * deletion is sent only after the prompt is confirmed.
 */
import { event, view } from '#page/core'
import { formatLongDateTime, UiKitButton } from '#page/kit'

/** All recordings of the script, the latest first. */
export const ExportsList = view('table-read/recording-exports', (_props, { subscribe, translate }) => {
  const exports = subscribe('current-script')?.tableReadExports ?? []
  // While a first export is running, nothing is shown: neither the note that there are none nor a
  // second start button.
  if (exports.length === 0)
    return subscribe('export-job')?.isActive ? null : (
      <>
        <p className="tw:text-muted-foreground">{translate('recording.none', 'No exports yet.')}</p>
        {subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="outline"
            className="tw:justify-self-start"
            label={translate('recording.start', 'Export table read')}
            event={event('start-export')}
          />
        )}
      </>
    )
  // Sorting works in place, so it is done on a copy to leave the subscribed array as it is. The
  // key passed to request-state has to match the requestKey of the delete-recording handler, or
  // the button would not show that it is loading.
  return (
    <ul className="tw:grid tw:gap-1">
      {[...exports]
        .sort((one, other) => other.createdAt - one.createdAt)
        .map(({ id, createdAt }) => (
          <li key={id} className="tw:flex tw:items-center tw:justify-between">
            <span className="tw:flex-1 tw:tabular-nums">{formatLongDateTime(createdAt)}</span>
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/download-simple"
              tooltip={translate('recording.download', 'Download MP3')}
              event={event('download-recording', { exportId: id })}
            />
            {subscribe('can-edit-topic?') && (
              <UiKitButton
                variant="quiet"
                size="sm"
                icon="phosphor/trash"
                tooltip={translate('recording.delete', 'Delete')}
                loading={subscribe('request-state', `delete-recording ${id}`)?.loading}
                event={event('open-prompt', {
                  severity: 'warn',
                  message: translate('recording.delete-ask', 'Delete this recording?'),
                  info: translate('recording.delete-about', 'Links to it lead nowhere then. It can be made again.'),
                  okLabel: translate('recording.delete', 'Delete'),
                  okEvent: event('delete-recording', { exportId: id }),
                })}
              />
            )}
          </li>
        ))}
    </ul>
  )
})
