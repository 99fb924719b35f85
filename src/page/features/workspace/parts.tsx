import { Suspense } from 'react'
import { entriesHere, type Subscribe, type System, view } from '#page/core'
import { LoadingDots } from '#page/kit'
import type { WorkspacePart, WorkspacePlace } from './types'

/** What belongs to a place now, in its order. */
export const partsOf = (system: System, subscribe: Subscribe, place: WorkspacePlace): [string, WorkspacePart][] =>
  entriesHere(system.registry('workspaceParts'), subscribe).filter(
    ([, part]) => part.place === place && (part.when?.(subscribe) ?? true),
  )

/** In place of a view that isn't there yet. Most are before anybody sees it. */
export const Coming = view('workspace/coming', (_props, { translate }) => (
  <div className="tw:grid tw:h-full tw:place-items-center tw:text-icon tw:transition-opacity tw:delay-300 tw:starting:opacity-0">
    <LoadingDots size={20} label={translate('workspace.loading', 'Loading')} />
  </div>
))

/** Everything that features put into a place. */
export const Parts = view<{ place: WorkspacePlace }>('workspace/parts', ({ place }, { system, subscribe }) =>
  partsOf(system, subscribe, place).map(([name, { view: Part }]) => (
    <Suspense key={name}>
      <Part />
    </Suspense>
  )),
)
