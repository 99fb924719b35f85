/*
 * Builds the window in which the elements are managed: scene tools in the head, categories at the
 * side, and the table or one opened element in the middle. These parts don't pass values to each
 * other. They read `shown-elements` and send `change-elements-manager`, so a scene picked in the
 * head also narrows the counts at the side.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { StepButtons, UiCombobox, UiKitButton, UiWindowDialog } from '#page/kit'
import { sceneOptions } from '../scenes'
import { Categories } from './categories'
import { ElementsTable } from './elements-table'
import { TaggingDetail } from './tagging-detail'
import { Toolbar } from './toolbar'

const Tools = view('production/manager-tools', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { sceneId, text } = subscribe('shown-elements')
  const scenes = subscribe('ids-of-kind', 'scene') ?? []
  // `undefined` means no scene filter. The combobox needs a string for that, so `all` is put in on
  // the way to it and taken out again on the way back.
  const show = (next: Id | undefined) => dispatch(event('change-elements-manager', { sceneId: next }))
  // With scenes a, b, c and none chosen, the index is -1: forth gives index 0, so a, and back
  // gives -2, which finds nothing and falls to the last, c. At c, forth finds nothing either and
  // stays at c; back at a likewise stays.
  const step = (by: 1 | -1) =>
    show(scenes[scenes.indexOf(sceneId ?? '') + by] ?? (sceneId === undefined ? scenes.at(-1) : sceneId))
  // The clear button looks at the trimmed text, so a search of mere spaces doesn't bring it up.
  return (
    <>
      <UiCombobox
        className="tw:w-78"
        aria-label={translate('breakdown.scene', 'Scene')}
        value={sceneId ?? 'all'}
        options={[{ value: 'all', label: translate('breakdown.all-scenes', 'All Scenes') }, ...sceneOptions(context)]}
        onChange={(id) => show(id === 'all' ? undefined : id)}
      />
      <StepButtons
        back={{ tooltip: translate('breakdown.previous-scene', 'Previous scene'), onClick: () => step(-1) }}
        forth={{ tooltip: translate('breakdown.next-scene', 'Next scene'), onClick: () => step(1) }}
      />
      {(sceneId !== undefined || text?.trim()) && (
        <UiKitButton
          variant="quiet"
          size="sm"
          label={translate('breakdown.clear-filters', 'Clear filters')}
          event={event('change-elements-manager', { sceneId: undefined, text: undefined })}
        />
      )}
      <span className="tw:flex-1" />
    </>
  )
})

/** All that a film needs, to be put in order: found, sorted, merged, and given to other categories. */
export const ElementsManager = view('production/elements-manager', (_props, { subscribe, translate }) => {
  // An opened element takes the place of the table. Its id is the `key`, so going to another
  // element starts with fresh local state instead of keeping that of the one before.
  const { opened } = subscribe('shown-elements')
  return (
    <UiWindowDialog
      title={<span className="tw:mr-4">{translate('breakdown.elements', 'Breakdown elements')}</span>}
      tools={<Tools />}
      headClassName="tw:h-16 tw:border-b tw:border-border"
      className="tw:w-[95vw] tw:max-w-381"
    >
      <div className="tw:flex tw:min-h-0 tw:flex-1">
        <Categories />
        <main className="tw:flex tw:min-w-0 tw:flex-1 tw:flex-col">
          <Toolbar />
          {opened ? <TaggingDetail key={opened.id} tagging={opened} /> : <ElementsTable />}
        </main>
      </div>
    </UiWindowDialog>
  )
})
