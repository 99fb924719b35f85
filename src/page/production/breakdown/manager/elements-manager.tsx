import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { ButtonGroup, modalTitleId, UiCombobox, UiDialogContent, UiKitButton } from '#page/kit'
import { sceneOptions } from '../scenes'
import { Categories } from './categories'
import { ElementsTable } from './elements-table'
import { TaggingDetail } from './tagging-detail'
import { Toolbar } from './toolbar'

const Head = view('production/manager-head', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { sceneId, text } = subscribe('shown-elements')
  const scenes = subscribe('ids-of-kind', 'scene') ?? []
  const show = (next: Id | undefined) => dispatch(event('change-elements-manager', { sceneId: next }))
  const step = (by: 1 | -1) =>
    show(scenes[scenes.indexOf(sceneId ?? '') + by] ?? (sceneId === undefined ? scenes.at(-1) : sceneId))
  const stepButton = (by: 1 | -1, tooltip: string) => (
    <UiKitButton
      variant="outline"
      size="sm"
      icon={by < 0 ? 'phosphor/caret-left' : 'phosphor/caret-right'}
      tooltip={tooltip}
      onClick={() => step(by)}
    />
  )
  return (
    <header className="tw:flex tw:h-16 tw:shrink-0 tw:items-center tw:gap-2 tw:border-b tw:border-border tw:pr-4 tw:pl-6">
      <h2 id={modalTitleId} className="tw:mr-4 tw:text-lg tw:font-semibold">
        {translate('breakdown.elements', 'Breakdown elements')}
      </h2>
      <UiCombobox
        className="tw:w-78"
        aria-label={translate('breakdown.scene', 'Scene')}
        value={sceneId ?? 'all'}
        options={[{ value: 'all', label: translate('breakdown.all-scenes', 'All Scenes') }, ...sceneOptions(context)]}
        onChange={(id) => show(id === 'all' ? undefined : id)}
      />
      <ButtonGroup>
        {stepButton(-1, translate('breakdown.previous-scene', 'Previous scene'))}
        {stepButton(1, translate('breakdown.next-scene', 'Next scene'))}
      </ButtonGroup>
      {(sceneId !== undefined || text?.trim()) && (
        <UiKitButton
          variant="quiet"
          size="sm"
          label={translate('breakdown.clear-filters', 'Clear Filters')}
          event={event('change-elements-manager', { sceneId: undefined, text: undefined })}
        />
      )}
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/x"
        className="tw:ml-auto"
        tooltip={translate('settings.close', 'Close')}
        event={event('close-modal')}
      />
    </header>
  )
})

/** All that a film needs, to be put in order: found, sorted, merged, and given to other categories. */
export const ElementsManager = view('production/elements-manager', (_props, { subscribe }) => {
  const { opened } = subscribe('shown-elements')
  return (
    <UiDialogContent
      header={null}
      className="tw:h-[90dvh] tw:w-[95vw] tw:max-w-381"
      bodyClassName="tw:flex tw:flex-col tw:overflow-hidden tw:p-0"
    >
      <Head />
      <div className="tw:flex tw:min-h-0 tw:flex-1">
        <Categories />
        <main className="tw:flex tw:min-w-0 tw:flex-1 tw:flex-col">
          <Toolbar />
          {opened ? <TaggingDetail key={opened.id} tagging={opened} /> : <ElementsTable />}
        </main>
      </div>
    </UiDialogContent>
  )
})
