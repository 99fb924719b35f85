import { formatSceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import { view } from '#page/core'

/** A scene's number beside its heading, at the right too if the script wants that. Numbers that nobody assigned show when the writer wants them. */
export const SceneNumberLabel = view<{ paragraphId: Id }>(
  'editor.components.page/scene-number',
  ({ paragraphId }, { subscribe }) => {
    const assigned = subscribe('paragraph-by-id', paragraphId)?.sceneNumber
    const showAll = subscribe('user-setting', ['unassignedSceneNumbers']) === true
    const number = assigned ?? (showAll ? subscribe('analysis')?.sceneNumbers[paragraphId] : undefined)
    if (!number) return null
    const format = subscribe('paragraph-format', paragraphId)
    const text = formatSceneNumber(number, format)
    return (
      <>
        <span className="scene-number no-sel">{text}</span>
        {format.numbersOnRight && <span className="scene-number scene-number-right no-sel">{text}</span>}
      </>
    )
  },
)
