/*
 * Lists the elements whose format can be set, and names the chosen one for the title. A press on
 * an entry sends `show-settings-page` with the element's kind, and both views read the choice back
 * from `settings-element`.
 */
import { event, view } from '#page/core'
import { elementIcon, elementName } from '#page/editor'
import { UiIcon } from '#page/kit'
import { ListEntry } from '../list-entry'

/** The elements of the document, and speeches beside each other, which are no element to choose; each with settings of its own. */
export const ElementEntries = view('settings/element-entries', (_props, { subscribe, translate }) => {
  const current = subscribe('settings-element')
  // The entry for speeches beside each other is added at the end, and left out in prose. It goes
  // through the same loop, so it needs a `kind` like the others.
  const elements = [
    ...subscribe('document-elements'),
    ...(subscribe('prose-edition?') ? [] : [subscribe('element-entry', 'dual')]),
  ]
  // An element without a label has its name in italics. The last entry adds an element and is no
  // page of its own, so it is not marked as current.
  return (
    <>
      {elements.map((element) => (
        <ListEntry
          key={element.kind}
          current={element.kind === current}
          event={event('show-settings-page', { page: 'kind-format', subSection: element.kind })}
          className="tw:aria-[current]:[&>svg]:text-mark"
        >
          <UiIcon icon={elementIcon(element.kind)} className="tw:text-icon" />
          <span className={subscribe('custom-elements')?.[element.kind] && 'tw:written'}>
            {element.label ? elementName(element, translate) : <i>{elementName(element, translate)}</i>}
          </span>
        </ListEntry>
      ))}
      <ListEntry current={false} event={event('add-custom-element')}>
        <UiIcon icon="phosphor/plus" className="tw:text-icon" />
        {translate('settings.add-element', 'Add element')}
      </ListEntry>
    </>
  )
})

export const ElementTitle = view('settings/element-title', (_props, { subscribe, translate }) =>
  elementName(subscribe('element-entry', subscribe('settings-element')), translate),
)
