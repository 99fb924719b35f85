/*
 * Lets the user choose whose scenes the sheet view shows: the script in a breadcrumb menu, its
 * version in a select above the sheets. Both send 'open-sheet-view', which stores the choice, and
 * both read it back through 'shown-sheets-of'.
 */
import { documentTitle } from '#domain/document'
import type { Id } from '#domain/ids'
import { entitiesOf } from '#domain/schedule'
import { defineEvents, event, type Subscribe, type ViewContext, view } from '#page/core'
import { type BreadcrumbItem, formatLongDateTime, UiSelect } from '#page/kit'
import { goTo } from '../address'

/**
 * Clears the open saved sheet view but keeps the ids for other kinds. The choice is replaced as a
 * whole, so picking a script without a versionId also drops the version chosen before.
 */
export const events = defineEvents({
  'open-sheet-view': ({ db }, sheets) =>
    goTo(db, { view: 'sheet', viewIds: { ...db.ui.production?.viewIds, sheet: undefined }, sheets }),
})

/**
 * A script that isn't found still gets a title, made by documentTitle from an empty object.
 */
export const titleOfScript = ({ subscribe, translate }: ViewContext, scriptId: Id): string =>
  documentTitle(subscribe('script-by-id', scriptId) ?? {}, { translate })

/** Of which script the scenes are, where somebody chose one. */
export function sheetCrumbs(context: ViewContext): readonly BreadcrumbItem[] {
  // With no script chosen there is no crumb at all. Otherwise the crumb names the script and its
  // menu lists the scheduled ones.
  const { subscribe } = context
  const scriptId = subscribe('shown-sheets-of')?.scriptId
  if (scriptId === undefined) return []
  return [
    {
      label: titleOfScript(context, scriptId),
      className: 'tw:written',
      menu: subscribe('scheduled-scripts').map((id) => ({
        key: id,
        label: titleOfScript(context, id),
        written: true,
        radio: true,
        checked: id === scriptId,
        event: event('open-sheet-view', { scriptId: id }),
      })),
    },
  ]
}

/**
 * Decides whether the version select has a place on the page, so it appears only in the sheet view
 * and only with a script chosen.
 */
export const choosesVersion = (subscribe: Subscribe): boolean =>
  subscribe('schedule-view') === 'sheet' && subscribe('shown-sheets-of') !== undefined

/** In which version the scenes of the chosen script are shown. */
export const ScriptVersion = view('production/script-version', (_props, { subscribe, dispatch, translate }) => {
  // All three are needed below, so the component draws nothing while one is missing.
  const { scriptId, versionId } = subscribe('shown-sheets-of') ?? {}
  const document = subscribe('document')
  const boardId = subscribe('current-board-id')
  if (!document || scriptId === undefined || boardId === undefined) return null
  // Holds the versions of all scripts, narrowed below to the chosen one and sorted newest first.
  const versions = entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions'])
  // Until a version is picked, the select shows the one the board uses for this script. A version
  // without a description is listed by its publishing time.
  return (
    <div className="tw:px-4 tw:pb-2">
      <UiSelect
        aria-label={translate('schedule.script-version', 'Script version')}
        size="sm"
        value={versionId ?? subscribe('board-scripts', boardId)?.[scriptId]}
        options={versions
          .filter((version) => version.scriptId === scriptId)
          .toSorted((a, b) => b.publishedAt - a.publishedAt)
          .map(({ id, description, publishedAt }) => ({
            value: id,
            label: description || formatLongDateTime(publishedAt),
            written: true,
          }))}
        onChange={(id) => id !== undefined && dispatch(event('open-sheet-view', { scriptId, versionId: id }))}
      />
    </div>
  )
})
