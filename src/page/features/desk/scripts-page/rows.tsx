import { view } from '#page/core'
import type { Script } from '#protocol'
import { stepThrough } from './arrow-keys'
import { LoadingRows } from './loading-rows'
import { ScriptRow } from './row'

/** Scripts one under the other; while the desk is on its way, the place where they will stand. */
export const ScriptRows = view<{ scripts: readonly Script[] }>(
  'editor.components.desk/script-rows',
  ({ scripts }, { subscribe }) => (
    <div className="tw:border-t tw:border-border tw:pt-1">
      {subscribe('desk-data')?.scriptIds ? (
        <ul onKeyDown={stepThrough('a', ['ArrowUp', 'ArrowDown'])}>
          {scripts.map((script) => (
            <ScriptRow key={script.id} script={script} />
          ))}
        </ul>
      ) : (
        <LoadingRows />
      )}
    </div>
  ),
)
