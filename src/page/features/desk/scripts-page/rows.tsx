import { useRef } from 'react'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { stepThrough } from '#page/kit'
import type { Script } from '#protocol'
import { useKeptPlace } from './kept-place'
import { LoadingRows } from './loading-rows'
import { ScriptRow } from './row'

interface ScriptRowsProps {
  scripts: readonly Script[]
  /** Drafts that are to be opened rather than the usual ones of their scripts. */
  draftIds?: readonly Id[]
}

/** Scripts one under the other; while the desk is on its way, the place where they will stand. */
export const ScriptRows = view<ScriptRowsProps>('desk/script-rows', ({ scripts, draftIds }, { subscribe }) => {
  const list = useRef<HTMLUListElement>(null)
  useKeptPlace(list, scripts.length)
  return (
    <div className="tw:border-t tw:border-border tw:pt-1">
      {subscribe('desk-data')?.scriptIds ? (
        <ul ref={list} onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>
          {scripts.map((script) => (
            <ScriptRow key={script.id} script={script} draftId={draftIds?.find((id) => script.draftIds.includes(id))} />
          ))}
        </ul>
      ) : (
        <LoadingRows />
      )}
    </div>
  )
})
