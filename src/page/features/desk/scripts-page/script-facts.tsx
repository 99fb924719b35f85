import { setting, view } from '#page/core'
import { UiBadge, UiIcon, UiShortcutKeys } from '#page/kit'
import type { Script } from '#protocol'
import { draftToOpen } from '../script-actions/draft-to-open'

/** "Estuary Plays · EP 3"; in a project the folder of what a search found there. What a class began with stands out. */
export const ScriptPlace = view<{ script: Script }>('desk/script-place', ({ script }, context) => {
  const { subscribe, translate, appId } = context
  const assignment = subscribe('assignment-entries').find(({ templateId }) => templateId === script.id)
  const isInside = subscribe('desk-section') === 'projects'
  const found = isInside && script.folderId !== undefined && subscribe('list-settings', 'projects').search?.trim()
  const place = found ? subscribe('folder-record', script.folderId!)?.name : !isInside && script.projectName
  const { episode = 0 } = script.settings
  const numbered = appId !== 'quorvel' && episode > 0
  if (!place && !numbered && !assignment) return null
  return (
    <span className="tw:truncate tw:text-xs tw:text-faint-foreground">
      {place && <span className="tw:written">{place}</span>}
      {place && numbered && ' · '}
      {numbered && `EP ${episode}`}
      {(place || numbered) && assignment && ' · '}
      {assignment && translate('desk.template-of', 'Template of the assignment “%1”', [assignment.title])}
    </span>
  )
})

/** What a row says by its picture and its place: that a card isn't a script of its own, and that it is pinned. */
export const CardMarks = view<{ script: Script }>('desk/card-marks', ({ script }, context) => {
  const { subscribe, translate, appId } = context
  const { seriesBible, schedule } = script.settings
  const pinned = subscribe('pinned-script-ids').has(script.id)
  return (
    <>
      {appId !== 'quorvel' && (seriesBible || schedule) && (
        <UiBadge size="sm" color={seriesBible ? 'primary' : 'blue'}>
          {seriesBible ? translate('desk.bible', 'Bible') : translate('desk.schedule', 'Schedule')}
        </UiBadge>
      )}
      {pinned && (
        <UiIcon
          icon="phosphor/push-pin"
          size={12}
          label={translate('desk.is-pinned', 'Pinned')}
          className="tw:text-icon"
        />
      )}
    </>
  )
})

export const CommentCount = view<{ script: Script }>(
  'desk/comment-count',
  ({ script: { commentCount } }, { translate }) =>
    commentCount > 0 ? (
      <span
        className="comments tw:text-faint-foreground"
        title={
          commentCount === 1
            ? translate('desk.comment', '1 comment')
            : translate('desk.comments', '%1 comments', [commentCount])
        }
      >
        <UiIcon icon="phosphor/chats-circle" className="tw:mr-1 tw:-mb-0.75 tw:inline tw:align-baseline tw:text-icon" />
        {commentCount}
      </span>
    ) : null,
)

/** Says that the script opens without a network, or that it is on its way to this machine. */
export const OfflineMark = view<{ script: Script }>('desk/offline-mark', ({ script }, { subscribe, translate }) => {
  const lastEdited = subscribe('user-setting', setting('lastEditedDraft'))
  const { versionId, loading } = subscribe('offline-draft', draftToOpen(script, lastEdited))
  if (script.archived || (versionId === undefined && !loading)) return null
  const title = loading
    ? translate('desk.fetching-offline', 'Being made available offline')
    : translate('desk.available-offline', 'Available offline')
  return (
    <span role="img" aria-label={title} title={title} className="tw:relative tw:self-center tw:text-icon">
      <UiIcon icon={loading ? 'spinner' : 'phosphor/tray-arrow-down'} size={14} />
    </span>
  )
})

/** The keys that lead back into the draft that was edited last, beside its script. */
export const ReturnKeys = view<{ script: Script }>('desk/return-keys', ({ script }, { subscribe }) => {
  const lastEdited = subscribe('user-setting', setting('lastEditedDraft'))
  const shortcut = subscribe('command-shortcut', 'return-to-last-document')
  return shortcut &&
    !subscribe('narrow-window?') &&
    lastEdited !== undefined &&
    script.draftIds.includes(lastEdited) ? (
    <UiShortcutKeys shortcut={shortcut} />
  ) : null
})
