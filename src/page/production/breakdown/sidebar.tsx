import type { Id } from '#domain/ids'
import { type AppEvent, event, InNextFrame, type ViewContext, view } from '#page/core'
import { AiProgress } from '#page/features/assistant'
import { ColorSwatch, KeptField, KeptText, UiCombobox, UiDropdown, UiKitButton, UiOneTimeTip } from '#page/kit'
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

const aiIsBusy = ({ subscribe }: ViewContext) => subscribe('ai-busy?', 'tagging') || subscribe('ai-busy?', 'synopsis')

/** What a model can do here, for whoever wants one. */
const AiButton = view<{ label: string; event: AppEvent }>('production/ai-button', ({ label, event }, context) => {
  const { subscribe, translate } = context
  if (!subscribe('ai-available?') || !subscribe('can-edit-topic?')) return null
  const isBusy = aiIsBusy(context)
  return (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/sparkle"
      tooltip={isBusy ? translate('breakdown.ai-running', 'AI is running...') : label}
      disabled={isBusy}
      loading={isBusy}
      event={event}
    />
  )
})

/** What the last run has tagged in this scene can go again. */
const FoundTip = view<{ sceneId: Id }>('production/found-tip', ({ sceneId }, { subscribe, translate }) => {
  const run = subscribe('ai-run', 'tagging')
  const isHere = run && subscribe('found-in-scene?', sceneId, run.id)
  if (!isHere || run.until === undefined || !subscribe('can-edit-topic?')) return null
  return (
    <UiOneTimeTip
      title={translate('breakdown.found', 'Auto-Breakdown Completed')}
      text={translate('breakdown.found-info', 'You can remove elements manually or undo the entire auto-breakdown.')}
      tipKey={['auto-breakdown', run.id]}
      action={
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('breakdown.undo', 'Undo')}
          event={event('undo-auto-breakdown', { runId: run.id })}
        />
      }
    />
  )
})

/** What belongs to the scene as a whole. */
const SceneFacts = view<{ sceneId: Id }>('production/scene-facts', ({ sceneId }, context) => {
  const { subscribe, dispatch, translate } = context
  const scene = subscribe('paragraph-by-id', sceneId)
  const canEdit = subscribe('can-edit-topic?')
  const isWriting = subscribe('ai-busy?', 'synopsis')
  const { suggestions = [] } = subscribe('breakdown')?.scenes.get(sceneId) ?? {}
  const set = (field: 'scriptDay' | 'synopsis', value: string | undefined) =>
    dispatch(event('set-scene-fact', { sceneId, field, value }))
  const scriptDay = translate('breakdown.script-day', 'Script day')
  const synopsis = translate('breakdown.synopsis', 'Scene Synopsis')
  return (
    <div className="tw:grid tw:grid-cols-[minmax(0,1fr)] tw:gap-2 tw:pr-5 tw:pl-12">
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
      <div className="tw:flex tw:items-center tw:justify-between">
        <span className="tw:font-medium">{synopsis}</span>
        <AiButton
          label={translate('breakdown.ai-synopsis', 'Have AI generate a synopsis for this scene')}
          event={event('ask-assistant', { key: 'synopsis', wish: ['write-scene-synopsis', { sceneId }] })}
        />
      </div>
      <KeptText
        key={`synopsis ${sceneId} ${isWriting}`}
        aria-label={synopsis}
        placeholder={translate('breakdown.write-synopsis', 'Write a scene synopsis...')}
        className="tw:written tw:placeholder:italic"
        disabled={!canEdit || isWriting}
        value={scene?.synopsis}
        onSave={(value) => set('synopsis', value)}
      />
      <div className="tw:flex tw:items-center tw:justify-between tw:font-medium">
        <span className="tw:flex tw:items-center tw:gap-1">
          {translate('breakdown.elements-word', 'Elements')}
          <AiButton
            label={translate('breakdown.ai-scene', 'Have AI tag this scene automagically')}
            event={event('ask-assistant', { key: 'tagging', wish: ['auto-tag', { sceneIds: [sceneId] }] })}
          />
        </span>
        {canEdit && <StatusMenu sceneId={sceneId} />}
      </div>
      {canEdit && suggestions.length > 0 && (
        <UiKitButton
          variant="outline"
          size="sm"
          className="tw:h-auto tw:py-1 tw:whitespace-normal"
          label={translate('breakdown.add-suggested', 'Add Cast and Location from script')}
          event={event('add-suggested-scene-taggings', { sceneId })}
        />
      )}
      <FoundTip sceneId={sceneId} />
    </div>
  )
})

/** What the scene needs that one is in, and the thing that one looks at. */
export const BreakdownSidebar = view('production/breakdown-sidebar', (_props, { subscribe, translate }) => {
  const sceneId = subscribe('breakdown-scene')
  const { taggingId, paragraphId } = subscribe('open-tagging') ?? {}
  return (
    <div className="tw:flex tw:h-full tw:flex-col">
      <header className="tw:-mt-3 tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:px-12">
        <h2 className="tw:flex-1 tw:font-semibold">{translate('breakdown.title', 'Breakdown')}</h2>
        <AiButton
          label={translate('breakdown.ai-script', 'Have AI tag the whole script')}
          event={event('ask-assistant', { key: 'tagging', wish: ['auto-tag', {}] })}
        />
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
      {subscribe('ai-available?') && (
        <AiProgress
          kind="tagging"
          words={(done, total) =>
            translate('breakdown.auto-tagging', 'Auto-tagging: %1 of %2 scenes completed', [done, total])
          }
        />
      )}
      {sceneId !== undefined && (
        <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pt-2">
          <InNextFrame>
            <SceneFacts sceneId={sceneId} />
          </InNextFrame>
          <SceneTaggings key={sceneId} sceneId={sceneId} />
        </div>
      )}
      {taggingId !== undefined && paragraphId === undefined && <TaggingInspector taggingId={taggingId} />}
    </div>
  )
})
