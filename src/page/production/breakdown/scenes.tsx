import type { Id } from '#domain/ids'
import { pageLabel } from '#domain/layout'
import { type ViewContext, view } from '#page/core'
import type { SelectOption } from '#page/kit'
import type { BreakdownScene } from './types'

/** How far the breakdown of a scene can be. */
export const statuses = [
  [undefined, 'breakdown.not-tagged', 'Not tagged', 'gray'],
  ['tagged', 'breakdown.in-progress', 'In Progress', 'orange'],
  ['done', 'breakdown.status-done', 'Done', 'green'],
] as const

export const statusOf = (status: BreakdownScene['status']) => statuses.find(([each]) => each === status) ?? statuses[0]

const SceneLine = view<{ scene: BreakdownScene }>('production/scene-line', ({ scene }, { subscribe, translate }) => {
  const analysis = subscribe('analysis')
  return (
    <span className="tw:flex tw:items-baseline tw:gap-2">
      {scene.number && <b className="tw:font-semibold">{scene.number}</b>}
      {scene.text ? (
        <span className="tw:written tw:truncate tw:text-xs tw:uppercase" title={scene.text}>
          {scene.text}
        </span>
      ) : (
        <i>{translate('editor.untitled', 'Untitled')}</i>
      )}
      {analysis && scene.page !== undefined && (
        <span className="tw:ml-auto tw:text-xs tw:text-faint-foreground">
          {translate('breakdown.page', 'p.%1', [pageLabel(analysis, scene.page)])}
        </span>
      )}
    </span>
  )
})

const options = new WeakMap<readonly BreakdownScene[], readonly SelectOption<Id>[]>()

/** All scenes to choose one from, each with how far it is; the same list as long as they are the same. */
export function sceneOptions({ subscribe }: ViewContext): readonly SelectOption<Id>[] {
  const scenes = subscribe('breakdown-scenes')
  const known = options.get(scenes)
  if (known) return known
  const made = scenes.map((scene) => ({
    value: scene.id,
    color: statusOf(scene.status)[3],
    text: `${scene.number} ${scene.text}`,
    label: <SceneLine scene={scene} />,
  }))
  options.set(scenes, made)
  return made
}

/** Scenes by their numbers. Brackets: the number isn't its own yet, and may be another one tomorrow. */
export function sceneLabels({ subscribe }: ViewContext): (sceneIds: readonly Id[]) => string {
  const labels = new Map(
    subscribe('breakdown-scenes').map(({ id, number, isNumbered }) => [
      id,
      isNumbered ? number : `[${(number || id).slice(0, 3)}]`,
    ]),
  )
  return (sceneIds) => sceneIds.flatMap((id) => labels.get(id) ?? []).join(', ')
}
