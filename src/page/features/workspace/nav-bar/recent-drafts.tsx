import { type MouseEvent, useEffect } from 'react'
import { documentTitle } from '#domain/document'
import { event, useClickActions, type ViewContext, view } from '#page/core'
import { type MenuItem, type MenuItems, namesakeHints, UiDropdownContent } from '#page/kit'

const mostRecent = 5

/** What was edited last, but for the open draft. A copy says whose it is. */
function recentDrafts({ subscribe, translate }: ViewContext, open: ReturnType<typeof useClickActions>): MenuItems {
  const current = subscribe('current-draft-id')
  const hints = namesakeHints(subscribe('desk-scripts'), translate)
  return (subscribe('desk-data')?.recentDrafts ?? [])
    .flatMap(({ draftId, scriptId, name }): MenuItem | [] => {
      const script = subscribe('known-script', scriptId)
      if (!script || script.archived || draftId === current) return []
      const title = documentTitle(script, { translate })
      const isCopy = draftId !== script.mainDraftId
      return {
        key: draftId,
        label: isCopy ? name.trim() || translate('draft.copy', 'Branch copy') : title,
        description: isCopy ? title : hints[scriptId],
        written: true,
        onClick: (press) => open.navigateOnClick(['drafts', draftId])(press as MouseEvent),
      }
    })
    .slice(0, mostRecent)
}

/** The menu beside the way to the desk. */
export const RecentDrafts = view('workspace/recent-drafts', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const open = useClickActions()
  useEffect(() => dispatch(event('fetch-desk', { maxAge: 0 })), [dispatch])
  const drafts = recentDrafts(context, open)
  return (
    <UiDropdownContent
      items={[
        ...(subscribe('prose-edition?')
          ? [
              { label: translate('desk.new-script', 'New Script'), event: event('open-new-script-dialog', {}) },
              { separator: true },
            ]
          : []),
        { header: true, label: translate('nav-bar.recent', 'Recently edited') },
        ...(drafts.length > 0 ? drafts : [{ label: translate('nav-bar.no-recent', 'Nothing else yet') }]),
      ]}
    />
  )
})
