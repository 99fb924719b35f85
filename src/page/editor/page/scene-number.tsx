import { formatSceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import { setting, view } from '#page/core'

/** A scene's number beside the text, at the right too if the script wants that. Numbers that nobody assigned show when the writer wants them. */
export const SceneNumber = view<{ sceneId: Id }>('editor/scene-number', ({ sceneId }, { subscribe }) => {
  const assigned = subscribe('assigned-scene-number', sceneId)
  const showAll = subscribe('user-setting', setting('unassignedSceneNumbers')) === true
  const number = assigned ?? (showAll ? subscribe('analysis')?.sceneNumbers[sceneId] : undefined)
  if (!number) return null
  const format = subscribe('document-format').elements.scene ?? {}
  const text = formatSceneNumber(number, format)
  return (
    <>
      <span className="scene-number no-sel">{text}</span>
      {format.numbersOnRight && <span className="scene-number scene-number-right no-sel">{text}</span>}
    </>
  )
})
