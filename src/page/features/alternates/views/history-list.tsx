/*
 * Shows the earlier versions of one paragraph, with the means to bring one back or keep it as an
 * alternate. The history arrives in parts; each is replayed into versions separately and drawn row
 * by row as InTime hands the rows out. A part that can't be replayed is reported and replaced by a
 * notice, while the other parts stay readable. Rows compare their version with the paragraph as it
 * is now, so their buttons come and go as the script is edited.
 */
import { emptyRichText, richTextOf, richtextKeys } from '#domain/document'
import { equal } from '#domain/equal'
import { type ParagraphVersion, paragraphVersions } from '#domain/history'
import type { Id } from '#domain/ids'
import { event, type ViewContext, view } from '#page/core'
import { StaticText, textStyle } from '#page/editor'
import { formatDateYmdTime24, InTime, LoadingDots, UiKitButton, useHistoryParts } from '#page/kit'
import type { HistoryEntry } from '#protocol'

type Version = ParagraphVersion<HistoryEntry>

/** The newest first; nothing when the entries can't be replayed. */
function versionsOf({ dispatch }: ViewContext, id: Id, entries: readonly HistoryEntry[]): Version[] | undefined {
  // Replaying can throw on entries that don't fit together. The error is caught here and turned
  // into undefined, so the caller can draw a notice where the exception would otherwise break the
  // rendering of the panel.
  try {
    return paragraphVersions(id, entries).reverse()
  } catch (error) {
    dispatch(event('report-error', { kind: 'paragraph-history', error, data: { paragraphId: id } }))
    return undefined
  }
}

/**
 * A version is a pair: the history entry, which gives author, time and operations, and the
 * paragraph as it stood then.
 */
const VersionRow = view<{ version: Version }>('alternates/version-row', ({ version: [entry, then] }, context) => {
  const { subscribe, dispatch, translate } = context
  const now = subscribe('paragraph-by-id', then.id)
  // A paragraph that no longer exists counts as different, so its versions can still be recovered.
  // Otherwise one unequal rich text field is enough, and a version whose fields all equal the
  // present ones gets no buttons.
  const differs = !now || richtextKeys(then).some((field) => !equal(richTextOf(then, field), richTextOf(now, field)))
  const author = subscribe('account-by-id', entry.accountId)?.name
  const format = subscribe('document-format').elements[then.kind] ?? {}
  // An entry whose first operation is 'set-fields' is drawn as its head line alone, without the
  // text. An entry with no operations does show it.
  return (
    <li className="tw:pb-5">
      <div className="tw:flex tw:h-7 tw:items-center tw:gap-1 tw:px-2 tw:font-ui tw:text-xs tw:text-faint-foreground">
        <span className="tw:min-w-0 tw:flex-1 tw:truncate">
          {author && <span className="tw:mr-1.5 tw:font-medium tw:text-muted-foreground">{author}</span>}
          {formatDateYmdTime24(entry.time)}
        </span>
        {differs && subscribe('can-edit-topic?') && (
          <>
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/arrow-counter-clockwise"
              tooltip={translate('history.recover', 'Recover')}
              onClick={() => {
                // The panel is told to close first, then the version is recovered. The event
                // carries the whole old paragraph, so its handler needn't look it up in the
                // history again.
                dispatch(event('show-paragraph-history', { close: true }))
                dispatch(event('recover-paragraph-version', { paragraphId: then.id, version: then }))
              }}
            />
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/copy"
              tooltip={translate('history.save-as-alternate', 'Save as alternate')}
              event={event('alternate-create', { paragraphId: then.id, wording: then })}
            />
          </>
        )}
      </div>
      {entry.ops[0]?.[0] !== 'set-fields' && (
        <div className="paragraph">
          <div className="paragraph-row">
            <div className="paragraph-text" style={textStyle(format)}>
              {richtextKeys(then).map((field) => (
                <StaticText key={field} content={richTextOf(then, field) ?? emptyRichText} />
              ))}
            </div>
          </div>
        </div>
      )}
    </li>
  )
})

const Failed = view('alternates/history-failed', (_props, { translate }) => (
  <p role="alert" className="tw:p-4 tw:text-center tw:font-ui tw:text-sm tw:text-muted-foreground">
    {translate('history.failed', "Couldn't load history, please try again later or contact support.")}
  </p>
))

interface VersionsProps {
  paragraphId: Id
  entries: readonly HistoryEntry[]
}

const Versions = view<VersionsProps>('alternates/versions', ({ paragraphId, entries }, context) => {
  // Undefined means the replay failed; an empty list is still a list and passes the test below.
  const versions = versionsOf(context, paragraphId, entries)
  if (!versions) return <Failed />
  return (
    <InTime items={versions}>
      {(drawn) => (
        <ul>
          {drawn.map((version) => (
            <VersionRow key={version[0].id} version={version} />
          ))}
        </ul>
      )}
    </InTime>
  )
})

/** What a paragraph said before, the newest first. */
export const HistoryList = view<{ paragraphId: Id }>('alternates/history-list', ({ paragraphId }, context) => {
  const { subscribe, translate } = context
  const draftId = subscribe('current-draft-id')
  // While the draft's id is unknown nothing is asked for. After that, `before` says from where the
  // next older part is wanted.
  const { parts, total, end } = useHistoryParts((before) =>
    draftId === undefined ? undefined : subscribe('paragraph-history', draftId, paragraphId, before),
  )
  // The fetch state is looked up by the same paragraph and draft that the history is asked for.
  const failed = draftId && subscribe('fetch-state', 'paragraph-history-query', { paragraphId, draftId })?.failed
  // A failed fetch replaces the view only while no part has come. Once some are there, they stay
  // on screen when a later fetch fails.
  if (!parts && failed) return <Failed />
  // Also covers the time before the draft's id is known.
  if (!parts)
    return (
      <div className="tw:grid tw:justify-center tw:p-6">
        <LoadingDots />
      </div>
    )
  // The count is formatted for the reader's locale, so 1200 may read "1,200 versions"; exactly 1
  // has a wording of its own.
  return (
    <>
      <p className="tw:px-2 tw:pt-2 tw:pb-1 tw:text-right tw:font-ui tw:text-xs tw:text-faint-foreground tw:tabular-nums">
        {total === 1
          ? translate('history.one-version', '1 version')
          : translate('history.versions', '%1 versions', [total.toLocaleString()])}
      </p>
      {parts.map(({ older, entries }) => (
        <Versions key={older} {...{ paragraphId, entries }} />
      ))}
      {end}
    </>
  )
})
