import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { ColorSwatch, KeptField, KeptText, UiCombobox, UiDropdown, UiKitButton } from '#page/kit'
import { TaggingInspector } from './inspector'
import { SceneTaggings } from './scene-taggings'
import { sceneOptions, statuses, statusOf } from './scenes'

const StatusMenu = view<{ sceneId: Id }>('production/status-menu', ({ sceneId }, { subscribe, translate }) => {
  const [, key, label, color] = statusOf(subscribe('paragraph-by-id', sceneId)?.breakdownStatus)
  return (
    <UiDropdown
      align="end"
      label={
        <span className="tw:flex tw:items-center tw:gap-2">
          <ColorSwatch color={color} />
          {translate(key, label)}
        </span>
      }
      tooltip={translate('breakdown.status', 'Breakdown status')}
      items={statuses.map(([value, itemKey, text, dot]) => ({
        key: text,
        label: translate(itemKey, text),
        color: dot,
        event: event('set-scene-fact', { sceneId, field: 'breakdownStatus', value }),
      }))}
    />
  )
})

/** What belongs to the scene as a whole. */
const SceneFacts = view<{ sceneId: Id }>('production/scene-facts', ({ sceneId }, context) => {
  const { subscribe, dispatch, translate } = context
  const scene = subscribe('paragraph-by-id', sceneId)
  const canEdit = subscribe('can-edit-topic?')
  const { suggestions = [] } = subscribe('breakdown')?.scenes.get(sceneId) ?? {}
  const set = (field: 'scriptDay' | 'synopsis', value: string | undefined) =>
    dispatch(event('set-scene-fact', { sceneId, field, value }))
  const scriptDay = translate('breakdown.script-day', 'Script Day')
  const synopsis = translate('breakdown.synopsis', 'Scene Synopsis')
  return (
    <div className="tw:grid tw:gap-2 tw:px-4">
      <span className="tw:font-medium">{translate('breakdown.scene', 'Scene')}</span>
      <UiCombobox
        className="tw:w-full"
        value={sceneId}
        aria-label={translate('breakdown.scene', 'Scene')}
        options={sceneOptions(context)}
        onChange={(paragraphId) => paragraphId && dispatch(event('go-to-heading', { paragraphId }))}
      />
      <div className="tw:flex tw:items-center tw:justify-between">
        <span className="tw:font-medium">{scriptDay}</span>
        <KeptField
          key={sceneId}
          className="tw:w-16"
          placeholder="2"
          aria-label={scriptDay}
          disabled={!canEdit}
          value={scene?.scriptDay}
          onSave={(value) => set('scriptDay', value === undefined ? undefined : String(value))}
        />
      </div>
      <span className="tw:font-medium">{synopsis}</span>
      <KeptText
        key={`synopsis ${sceneId}`}
        aria-label={synopsis}
        placeholder={translate('breakdown.write-synopsis', 'Write a scene synopsis...')}
        className="tw:written tw:placeholder:italic"
        disabled={!canEdit}
        value={scene?.synopsis}
        onSave={(value) => set('synopsis', value)}
      />
      <div className="tw:flex tw:items-center tw:justify-between tw:font-medium">
        {translate('breakdown.tags', 'Tags')}
        {canEdit && <StatusMenu sceneId={sceneId} />}
      </div>
      {canEdit && suggestions.length > 0 && (
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('breakdown.add-suggested', 'Add Cast and Location taggings from script')}
          event={event('add-suggested-scene-taggings', { sceneId })}
        />
      )}
    </div>
  )
})

/** What the scene needs that one is in, and the thing that one looks at. */
export const BreakdownSidebar = view('production/breakdown-sidebar', (_props, { subscribe, translate }) => {
  const sceneId = subscribe('breakdown-scene')
  const { taggingId, paragraphId } = subscribe('open-tagging') ?? {}
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <header className="tw:-mt-3 tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:pr-12 tw:pl-4">
        <h2 className="tw:flex-1 tw:font-semibold">{translate('breakdown.title', 'Breakdown')}</h2>
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/table"
          tooltip={translate('breakdown.view-elements', 'View breakdown elements')}
          event={event('open-elements-manager', { categoryId: subscribe('chosen-breakdown-tag') })}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/gear-six"
          tooltip={translate('nav-bar.settings', 'Settings')}
          event={event('show-settings-page', { page: 'production/breakdown-tags' })}
        />
      </header>
      {sceneId !== undefined && (
        <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pt-2">
          <SceneFacts sceneId={sceneId} />
          <SceneTaggings key={sceneId} sceneId={sceneId} />
        </div>
      )}
      {taggingId !== undefined && paragraphId === undefined && <TaggingInspector taggingId={taggingId} />}
    </div>
  )
})
