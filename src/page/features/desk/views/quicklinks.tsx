import { documentTitle } from '#domain/document'
import { topicPath, view } from '#page/core'
import { namesakeHints, TopicLink } from '#page/kit'
import { deskPath } from '../routes'

const mostLinks = 5

/** The pinned scripts that were edited last, one click away. */
export const Quicklinks = view('desk/quicklinks', (_props, { subscribe, translate }) => {
  const { scripts, total } = subscribe('desk-script-list', 'starred', true)
  if (total === 0) return null
  const hints = namesakeHints(scripts, translate)
  return (
    <nav aria-labelledby="desk-quicklinks" className="tw:flex tw:flex-col tw:px-3">
      <h2 id="desk-quicklinks" className="tw:mb-1 tw:text-xs tw:font-medium tw:text-faint-foreground">
        {translate('desk.quicklinks', 'Quicklinks')}
      </h2>
      {scripts.slice(0, mostLinks).map((script) => (
        <TopicLink
          key={script.id}
          topic={['drafts', script.mainDraftId]}
          href={topicPath(['drafts', script.mainDraftId])}
          className="tw:written tw:truncate tw:leading-7 tw:text-muted-foreground tw:hover:text-foreground"
        >
          {documentTitle(script, { withSubtitle: false, translate })}
          <span className="tw:ml-2 tw:font-ui tw:text-xs tw:text-faint-foreground">{hints[script.id]}</span>
        </TopicLink>
      ))}
      {total > mostLinks && (
        <TopicLink
          topic={['desk', 'starred']}
          href={deskPath('starred')}
          className="tw:leading-7 tw:text-faint-foreground tw:hover:text-foreground"
        >
          {translate('desk.all-pinned', 'Show all pinned (%1)', [total])}
        </TopicLink>
      )}
    </nav>
  )
})
