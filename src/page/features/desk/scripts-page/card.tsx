/*
 * Draws one script as a card in three rows: its place, status and menu above, the title as a link
 * in the middle, dates and marks below. The parts get the whole script and look after themselves;
 * the card itself decides only the title and what stands at the lower left.
 */
import { documentTitle } from '#domain/document'
import { event, view } from '#page/core'
import { timeAgo, UiKitButton } from '#page/kit'
import type { Script } from '#protocol'
import { StatusBadge } from '../status/badge'
import { DueDate } from '../status/due-date'
import { ScriptMenu } from './menu'
import { OpenScript } from './open-script'
import { CardMarks, CommentCount, OfflineMark, ReturnKeys, ScriptPlace } from './script-facts'

/** A script as its first page, seen from above. */
export const ScriptCard = view<{ script: Script }>('desk/script-card', (props, { translate }) => {
  const { script } = props
  // The item is the positioned frame of the card. The menu and the Unarchive button carry z-1,
  // which puts them above unraised layers such as the link's ::after box, so they can still be
  // clicked where the two overlap. An archived script offers Unarchive in the place where others
  // say when they were last updated. The title is asked for without its subtitle and cut after
  // three lines.
  return (
    <li className="tw:relative tw:flex tw:h-48 tw:flex-col tw:rounded-sheet tw:bg-popover tw:p-4 tw:shadow-page tw:hover:tint">
      <span className="tw:flex tw:h-7 tw:items-center tw:justify-between tw:gap-2">
        <ScriptPlace script={script} />
        <StatusBadge script={script} />
        <span className="tw:-mr-2 tw:ml-auto tw:flex tw:items-center tw:gap-2">
          <CardMarks script={script} />
          <ReturnKeys script={script} />
          <span className="tw:relative tw:z-1">
            <ScriptMenu script={script} />
          </span>
        </span>
      </span>
      <span className="tw:grid tw:flex-1 tw:place-items-center tw:px-4 tw:pb-4 tw:text-center">
        <OpenScript script={script} className="tw:line-clamp-3 tw:text-base tw:text-balance tw:after:rounded-sheet">
          {documentTitle(script, { withSubtitle: false, translate })}
        </OpenScript>
      </span>
      <span className="tw:flex tw:items-center tw:justify-between tw:text-xs tw:text-faint-foreground">
        {script.archived ? (
          <UiKitButton
            variant="link"
            size="sm"
            className="tw:relative tw:z-1"
            label={translate('desk.unarchive', 'Unarchive')}
            event={event('unarchive-script', { scriptId: script.id })}
          />
        ) : (
          translate('desk.updated', 'Last updated %1', [timeAgo(script.lastUpdated, { translate }) ?? ''])
        )}
        <span className="tw:flex tw:items-center tw:gap-2">
          <DueDate script={script} />
          <OfflineMark script={script} />
          <CommentCount script={script} />
        </span>
      </span>
    </li>
  )
})
