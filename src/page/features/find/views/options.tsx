/*
 * Draws the checkboxes that decide how words are matched and which kinds of element are searched.
 * The first three each toggle one named option. The rows for elements work on `withoutKinds`, the
 * list of kinds left out, and send a whole new list each time, so a box is ticked when its kind is
 * not in it. A plain click on a row toggles that kind, while a double click or one with a modifier
 * key searches it alone.
 */
import type { ElementKind } from '#domain/document'
import { event, view } from '#page/core'
import { elementName } from '#page/editor'
import { UiCheckbox } from '#page/kit'

/** What counts as a match, and in which elements. */
export const SearchOptions = view('find/search-options', (_props, { subscribe, dispatch, translate }) => {
  const { withoutKinds, options } = subscribe('find-state')
  // The `dual` entry is put in right after dialogue, so it has a row of its own and can be left
  // out separately.
  const elements = subscribe('document-elements').flatMap((element) =>
    element.kind === 'dialogue' ? [element, subscribe('element-entry', 'dual')] : [element],
  )
  const leaveOut = (kinds: readonly ElementKind[]) => dispatch(event('leave-out-of-search', { kinds }))
  /** Once more, and all of them count again. */
  const searchAlone = (kind: ElementKind) => {
    // Among A, B and C, searching A alone leaves out B and C; if both are out already, the list is
    // emptied. Only the other kinds are compared, because the first click of a double click has
    // already toggled A itself.
    const others = elements.map((element) => element.kind).filter((other) => other !== kind)
    leaveOut(others.every((other) => withoutKinds.includes(other)) ? [] : others)
  }
  return (
    <div className="tw:grid tw:grid-cols-[auto_1fr] tw:content-start tw:gap-x-3 tw:overflow-y-auto tw:px-4 tw:py-1 tw:*:h-6.5 tw:*:whitespace-nowrap tw:phone:*:h-11">
      <UiCheckbox
        className="tw:col-span-2"
        checked={options.matchCase}
        label={translate('find.match-case', 'Match case')}
        event={event('toggle-search-option', { path: 'matchCase' })}
      />
      <UiCheckbox
        className="tw:col-span-2"
        checked={options.wholeWords}
        label={translate('find.whole-words', 'Match whole words only')}
        event={event('toggle-search-option', { path: 'wholeWords' })}
      />
      <UiCheckbox
        className="tw:col-span-2"
        checked={!options.asTyped}
        label={translate('find.keep-case', 'Preserve case on replace')}
        event={event('toggle-search-option', { path: 'asTyped', noRerun: true })}
      />
      <h3 className="tw:col-span-2 tw:pl-6.5 tw:text-xs tw:leading-7 tw:font-medium tw:text-faint-foreground">
        {translate('find.elements', 'Elements')}
      </h3>
      {elements.map(({ kind, ...element }) => (
        <div
          key={kind}
          className="tw:flex"
          title={translate('find.alone', 'Double-click to search here alone')}
          onClickCapture={(click) => {
            // `detail` counts clicks in quick succession, so a single plain click goes on to the
            // checkbox. Anything else is stopped here in the capture phase, before the checkbox
            // gets it; otherwise the box would toggle its kind as well.
            if (click.detail < 2 && !click.ctrlKey && !click.metaKey && !click.altKey && !click.shiftKey) return
            click.preventDefault()
            click.stopPropagation()
            searchAlone(kind)
          }}
        >
          <UiCheckbox
            checked={!withoutKinds.includes(kind)}
            label={elementName({ kind, ...element }, translate)}
            onChange={(isIn) =>
              leaveOut(isIn ? withoutKinds.filter((other) => other !== kind) : [...withoutKinds, kind])
            }
          />
        </div>
      ))}
    </div>
  )
})
