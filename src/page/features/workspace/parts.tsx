import { Suspense } from 'react'
import { entriesHere, type Subscribe, type System, view } from '#page/core'
import type { WorkspacePart, WorkspacePlace } from './types'

/** What belongs to a place now, in its order. */
export const partsOf = (system: System, subscribe: Subscribe, place: WorkspacePlace): [string, WorkspacePart][] =>
  entriesHere(system.registry('workspaceParts'), subscribe).filter(
    ([, part]) => part.place === place && (part.when?.(subscribe) ?? true),
  )

/** Everything that features put into a place. */
export const Parts = view<{ place: WorkspacePlace }>('workspace/parts', ({ place }, { system, subscribe }) =>
  partsOf(system, subscribe, place).map(([name, { view: Part }]) => (
    <Suspense key={name}>
      <Part />
    </Suspense>
  )),
)
