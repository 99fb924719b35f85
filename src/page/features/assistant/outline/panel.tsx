/*
 * Lists what the assistant was asked about the outline together with its answers, and takes new
 * questions below them. `OutlinePanel` reads the items and gives each to `Item`, which works out
 * whether an answer is overdue and passes that on to `Status`. `Status` picks the one state to
 * show, while `Suggestion` draws a single proposal. Buttons and the composer dispatch events, and
 * the document changes through those alone. The unsent question lives in the UI value
 * `outline-question`, where `ask-outline-question` reads it.
 */
import { useEffect, useRef } from 'react'
import { type BeatSuggestion, isOutdated, type OutlineItem } from '#domain/assistant'
import type { RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, type ViewContext, view } from '#page/core'
import { type IconId, LoadingDots, UiIcon, UiKitButton, useClock } from '#page/kit'
import { RequestComposer } from '../../comments'
import { placesOf } from '../tasks/places'

/** No answer takes as long. One that hasn't come by then was on its way when the server stopped. */
const longestAnswer = 5 * 60_000

/**
 * Disabled because it only shows an outcome, which the tooltip puts into words.
 */
const Handled = ({ icon, tooltip }: { icon: IconId; tooltip: string }) => (
  <UiKitButton variant="quiet" size="xs" icon={icon} tooltip={tooltip} disabled />
)

interface ItemProps {
  itemId: Id
  item: OutlineItem
}

/** What became of an item, or what can be done with it. */
const Status = view<ItemProps & { isLost: boolean }>('assistant/outline-status', (props, { subscribe, translate }) => {
  const { itemId, item, isLost } = props
  const { suggestions, status } = item
  // This has to come before the test for missing suggestions: a lost item has none, and would show
  // the loading dots for good.
  if (status === 'error' || isLost)
    return <Handled icon="phosphor/warning" tooltip={translate('assistant.error', 'AI Error')} />
  // Missing suggestions mean that the answer is still awaited. The request is stopped by the id of
  // its item.
  if (!suggestions)
    return (
      <>
        <LoadingDots size={12} />
        <UiKitButton
          variant="quiet"
          size="xs"
          label={translate('assistant.stop', 'Stop')}
          event={event('stop-assistant', { key: itemId })}
        />
      </>
    )
  // An empty list is an answer with nothing left to decide. It gets past the test above because an
  // empty array is truthy.
  if (suggestions.length === 0)
    return (
      <Handled
        icon="phosphor/check"
        tooltip={translate('assistant.all-handled', 'All suggestions have been handled')}
      />
    )
  if (status === 'accepted')
    return <Handled icon="phosphor/check" tooltip={translate('assistant.accepted', 'Accepted')} />
  if (status === 'rejected') return <Handled icon="phosphor/x" tooltip={translate('assistant.rejected', 'Rejected')} />
  const text = item.beatId && subscribe('paragraph-text', item.beatId)?.text
  // Without the right to edit there are no buttons. Accepting is offered while at least one
  // suggestion still fits: with two of three outdated the button stays, with all three it goes.
  // Discarding is possible either way.
  return (
    subscribe('can-edit-topic?') && (
      <>
        {!suggestions.every((suggestion) => isOutdated(suggestion, text)) && (
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/check"
            tooltip={translate('assistant.accept-all', 'Accept all suggestions')}
            event={event('accept-outline-suggestions', { itemId })}
          />
        )}
        <UiKitButton
          variant="quiet"
          size="xs"
          icon="phosphor/x"
          tooltip={translate('assistant.discard-all', 'Discard all suggestions')}
          event={event('discard-outline-suggestions', { itemId })}
        />
      </>
    )
  )
})

interface SuggestionProps {
  suggestion: BeatSuggestion
  beatId: Id | undefined
}

const Suggestion = view<SuggestionProps>('assistant/outline-suggestion', (props, { subscribe, translate }) => {
  // The outdated warning depends on the present text of the beat, so it can appear while the
  // suggestion is on screen.
  const { suggestion, beatId } = props
  const { kind, title, text } = suggestion
  return (
    <li className="tw:grid tw:grid-cols-[14px_1fr] tw:gap-2 tw:text-xs">
      <UiIcon
        icon={kind === 'add' ? 'phosphor/plus' : 'phosphor/pencil-simple'}
        size={12}
        className="tw:mt-0.5 tw:text-icon"
      />
      <span className="tw:written tw:wrap-anywhere">
        {title && <b className="tw:block">{title}</b>}
        {text}
      </span>
      {isOutdated(suggestion, beatId && subscribe('paragraph-text', beatId)?.text) && (
        <span className="tw:col-start-2 tw:text-warn">
          {translate('assistant.outdated', 'This beat has other words by now. Please ask again.')}
        </span>
      )}
    </li>
  )
})

const Item = view<ItemProps>('assistant/outline-item', ({ itemId, item }, { subscribe, translate }) => {
  const { question, beatId, suggestions, status, since, error } = item
  // The passing time has to reach this view by itself, since no data changes when an answer fails
  // to come.
  const now = useClock(30_000)
  const beat = beatId && subscribe('paragraph-text', beatId, 'title')?.text
  // Without a beat title the suggestions name the item, and those without a title are skipped:
  // "A", none and "B" give "A, B". A beat title that is empty stays empty, because `??` replaces
  // only null and undefined.
  const title = beat ?? suggestions?.flatMap((suggestion) => suggestion.title ?? []).join(', ')
  // The limit is 300,000 milliseconds, and exactly that much is not lost yet; one more is. This is
  // worked out on each render and stored nowhere, so an answer that does arrive later clears it.
  const isLost = !suggestions && !status && now - since > longestAnswer
  const fault = isLost
    ? translate('assistant.interrupted', 'This was interrupted. Please ask again.')
    : error && translate('server.refused', error)
  return (
    <li className="tw:grid tw:gap-2 tw:border-b tw:border-border tw:py-2">
      <div className="tw:flex tw:min-h-7 tw:items-center tw:gap-2">
        <UiIcon icon={question ? 'phosphor/question' : 'phosphor/rows'} size={14} className="tw:text-icon" />
        <span className="tw:min-w-0 tw:flex-1 tw:truncate" title={question ?? title}>
          {question ?? title}
        </span>
        <Status itemId={itemId} item={item} isLost={isLost} />
      </div>
      {fault && <p className="tw:text-xs tw:text-muted-foreground">{fault}</p>}
      {!!suggestions?.length && !status && (
        <ul className="tw:grid tw:gap-2">
          {suggestions.map((suggestion, index) => (
            <Suggestion key={index} {...{ suggestion, beatId }} />
          ))}
        </ul>
      )}
    </li>
  )
})

const Question = view('assistant/outline-question', (_props, context: ViewContext) => {
  const { subscribe, dispatch, translate } = context
  const value = subscribe('ui-value', 'outline-question') as RichText | undefined
  // Serves both the composer's submit and the button. No check for an empty question is needed
  // here, as the event returns nothing for one.
  const ask = () => dispatch(event('ask-outline-question'))
  return (
    <div className="tw:border-t tw:border-border tw:px-3 tw:pt-3 tw:pb-4">
      <RequestComposer
        id="outline-question"
        value={value}
        placeholder={translate('assistant.improve-outline', 'How can I improve my outline?')}
        places={placesOf(context)}
        enterSubmits
        onChange={(text) => dispatch(event('set-ui-value', { key: 'outline-question', value: text }))}
        onSubmit={ask}
      >
        <div className="tw:flex tw:justify-end">
          <UiKitButton
            size="sm"
            label={translate('assistant.ask-ai', 'Ask AI')}
            loading={subscribe('ai-busy?', 'outline')}
            onClick={ask}
          />
        </div>
      </RequestComposer>
    </div>
  )
})

/** What the assistant would change in the outline. */
export const OutlinePanel = view('assistant/outline-panel', (_props, { subscribe, translate }) => {
  const items = subscribe('outline-assist')
  const end = useRef<HTMLDivElement>(null)
  // Scrolls the marker below the list into view at first and whenever the number of items changes;
  // an answer to an item already listed doesn't scroll. `void` makes the effect return undefined,
  // since React takes a returned value for a cleanup function.
  useEffect(() => void end.current?.scrollIntoView({ block: 'nearest' }), [items.length])
  return (
    <div className="tw:-mt-3 tw:flex tw:h-[calc(100%+12px)] tw:flex-col">
      <header className="tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:border-b tw:border-border tw:pr-12 tw:pl-5">
        <h2 className="tw:text-sm tw:font-semibold">{translate('assistant.outline-prompts', 'Outline prompts')}</h2>
      </header>
      <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:px-5">
        <ul className="tw:text-sm">
          {items.map(([itemId, item]) => (
            <Item key={itemId} itemId={itemId} item={item} />
          ))}
        </ul>
        <div ref={end} />
      </div>
      {subscribe('can-edit-topic?') && <Question />}
    </div>
  )
})
