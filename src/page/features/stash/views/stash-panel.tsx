/*
 * Chooses what the stash shows in its place beside the script. On a wide screen that is the list
 * of cards, even while an item is open; on a narrow one the editor takes the place of the list
 * until the item is closed. The list gets only ids from 'stash-order', and each card looks up its
 * own content.
 */
import { view } from '#page/core'
import { LedgerHint, UiOneTimeTip, WindowedList } from '#page/kit'
import { StashCard } from './stash-card'
import { StashEditor } from './stash-editor'

/** What was cut from the script and kept, the newest first. */
const StashList = view('stash/stash-list', (_props, { subscribe, translate }) => {
  // A missing order counts as an empty one, so the explanation appears in both cases.
  const items = subscribe('stash-order') ?? []
  if (items.length === 0)
    return (
      <LedgerHint>
        <b className="tw:block tw:font-medium tw:text-muted-foreground">{translate('stash.about', 'The Stash')}</b>
        {translate(
          'stash.about-text',
          'The stash is a place for discarded text snippets that you want to keep around, just in case. Select a few paragraphs and click the stash icon in the formatting toolbar to place it here.',
        )}
      </LedgerHint>
    )
  // The list's wrapper needs min-h-0, because a flex child otherwise refuses to become smaller
  // than its content and the list would have no bounded height to scroll in.
  return (
    <div id="sidebar-stash" className="tw:flex tw:h-full tw:min-h-0 tw:flex-col">
      <UiOneTimeTip
        className="tw:mx-4 tw:mb-2 tw:w-auto"
        tipKey="stash-items-tip"
        title={translate('stash.items-tip', 'Your stash items')}
        text={translate('stash.items-tip-text', 'Click to edit or drag & drop them back into your script')}
      />
      <div className="tw:min-h-0 tw:flex-1">
        <WindowedList
          items={items}
          itemKey={(_index, id) => id}
          paddingBottom="2rem"
          renderItem={(_index, id) => <StashCard stashId={id} />}
        />
      </div>
    </div>
  )
})

export const StashPanel = view('stash/stash-panel', (_props, { subscribe, translate }) => {
  if (!subscribe('narrow-screen?')) return <StashList />
  if (subscribe('open-stash-item')) return <StashEditor />
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <h2 className="tw:h-11 tw:text-center tw:leading-11 tw:font-semibold">{translate('sidebar.stash', 'Stash')}</h2>
      <StashList />
    </div>
  )
})
