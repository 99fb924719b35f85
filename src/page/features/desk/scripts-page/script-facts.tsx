import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { UiIcon, UiShortcutKeys } from '#page/kit'
import type { Script } from '#protocol'

/** "Estuary Plays · EP 3" */
export const ScriptPlace = view<{ script: Script }>('editor.components.desk/script-place', ({ script }, context) => {
  const { subscribe, appId } = context
  const project = subscribe('desk-section') === 'projects' ? undefined : script.projectName
  const { episode = 0 } = script.settings
  const numbered = appId !== 'quorvel' && episode > 0
  if (!project && !numbered) return null
  return (
    <span className="tw:truncate tw:text-xs tw:text-faint-foreground">
      {project && <span className="tw:written">{project}</span>}
      {project && numbered && ' · '}
      {numbered && `EP ${episode}`}
    </span>
  )
})

export const CommentCount = view<{ script: Script }>(
  'editor.components.desk/comment-count',
  ({ script: { commentCount } }, { translate }) =>
    commentCount > 0 ? (
      <span
        className="comments tw:text-faint-foreground"
        title={translate('desk.comments', '%1 comments', [commentCount])}
      >
        <UiIcon icon="phosphor/chats-circle" className="tw:mr-1 tw:-mb-0.75 tw:inline tw:align-baseline tw:text-icon" />
        {commentCount}
      </span>
    ) : null,
)

/** The keys that lead back into the draft that was edited last, beside its script. */
export const ReturnKeys = view<{ script: Script }>(
  'editor.components.desk/return-keys',
  ({ script }, { subscribe }) => {
    const lastEdited = subscribe('user-setting', ['lastEditedDraft']) as Id | undefined
    const shortcut = subscribe('command-shortcut', 'return-to-last-document')
    return shortcut &&
      !subscribe('narrow-window?') &&
      lastEdited !== undefined &&
      script.draftIds.includes(lastEdited) ? (
      <UiShortcutKeys shortcut={shortcut} />
    ) : null
  },
)
