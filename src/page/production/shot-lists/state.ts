import { listedName, taggingById } from '#domain/breakdown'
import { titleCase } from '#domain/document'
import type { Id } from '#domain/ids'
import { entityById } from '#domain/schedule'
import {
  listOfShot,
  type ShotGroup,
  sceneCovered,
  sheetsOfStrips,
  shotById,
  shotsByScene,
  shotsOfBoard,
  shotsOfSheet,
  shotsOrder,
} from '#domain/shots'
import { at, defineSubscriptions, type Subscribe, stable } from '#page/core'
import type { CastChoice, ShotSign } from './types'

export const shotListMode = 'shot-list'

const sceneReader = (subscribe: Subscribe) => {
  const paragraphs = subscribe('analysis')?.paragraphs
  return (paragraphId: Id): Id | undefined => paragraphs?.get(paragraphId)?.sceneId
}

function groupsOf(subscribe: Subscribe): readonly ShotGroup[] {
  const document = subscribe('document')
  if (document?.kind !== 'schedule')
    return document ? shotsByScene(document, subscribe('breakdown-scenes'), sceneReader(subscribe)) : []
  const index = subscribe('schedule-index')
  const boardId = subscribe('current-board-id')
  if (!index || boardId === undefined) return []
  const { days, sheets } = shotsOfBoard(document, index, boardId)
  return [...days, ...sheets]
}

/** Who is tagged in a shot's scene, or needed there. */
function castAround(subscribe: Subscribe, shotId: Id): readonly Id[] {
  const document = subscribe('document')
  const shot = document && shotById(document, shotId)
  if (!shot) return []
  if (document.kind === 'schedule') {
    const { sheetId = '' } = listOfShot(document, shotId) ?? {}
    return (subscribe('schedule-index')?.scenes.facts[sheetId]?.resourceIds ?? []).filter(
      (id) => entityById(document, 'production/resource', id)?.tagType === 'tag/cast',
    )
  }
  const cast = subscribe('breakdown-tags').find(({ kind }) => kind === 'tag/cast')?.id
  const sceneId = sceneCovered(shot, sceneReader(subscribe)) ?? shot.sceneId
  return (subscribe('breakdown')?.scenes.get(sceneId)?.taggingIds ?? []).filter(
    (id) => taggingById(document, id)?.category === cast,
  )
}

function signsOf(subscribe: Subscribe): Readonly<Record<Id, ShotSign>> {
  const openId = subscribe('open-shot-id')
  const signs: Record<Id, ShotSign> = {}
  for (const { shots } of subscribe('shot-groups'))
    for (const [index, { shot }] of shots.entries())
      for (const id of shot.paragraphIds) {
        const known = signs[id]
        signs[id] = {
          numbers: [...(known?.numbers ?? []), index + 1],
          isOpen: known?.isOpen === true || shot.id === openId,
          firstId: known?.firstId ?? shot.id,
        }
      }
  return signs
}

export const subscriptions = defineSubscriptions({
  'shot-list-mode?': () => (subscribe) => subscribe('right-sidebar')?.mode === shotListMode,
  'open-shot-id': () => at('ui', 'shotList', 'openId'),
  'shown-shots': () => at('ui', 'shotList', 'shown'),
  'shot-view': () => (subscribe) => (subscribe('ui-value', 'shot-view') === 'storyboard' ? 'storyboard' : 'table'),
  'shot-groups': () => stable(groupsOf),
  'numbered-shot': (shotId) =>
    stable((subscribe) => {
      for (const group of subscribe('shot-groups')) {
        // In a schedule a shot is first of all one of its scene.
        const place = group.kind === 'day' ? -1 : group.shots.findIndex(({ shot }) => shot.id === shotId)
        if (place >= 0) return { ...group.shots[place]!, group, place }
      }
      return undefined
    }),
  'shot-order': (shotId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const list = document && listOfShot(document, shotId)
      return list && shotsOrder(list.id)
    }),
  'shot-cast': (shotId) =>
    stable((subscribe): readonly CastChoice[] => {
      const document = subscribe('document')
      const { cast = {} } = (document && shotById(document, shotId)) ?? {}
      const ids = new Set([...castAround(subscribe, shotId), ...Object.keys(cast).filter((id) => cast[id])])
      return [...ids].flatMap((id) => {
        const tagging = document && taggingById(document, id)
        const resource = document && entityById(document, 'production/resource', id)
        const name = tagging ? listedName(tagging) : resource && titleCase(resource.content.text)
        return name === undefined ? [] : { id, name, isIn: cast[id] === true }
      })
    }),
  'shot-scene': () => (subscribe) => {
    const document = subscribe('document')
    const focus = subscribe('focus-state')
    const written = focus?.place === 'shots' && document ? shotById(document, focus.paragraphId) : undefined
    return written?.sceneId ?? subscribe('breakdown-scene')
  },
  'shot-scene-now': (shotId) => (subscribe) => {
    const document = subscribe('document')
    const shot = document?.kind === 'schedule' ? undefined : document && shotById(document, shotId)
    const sceneId = shot && sceneCovered(shot, sceneReader(subscribe))
    return sceneId === shot?.sceneId ? undefined : sceneId
  },
  'shot-signs': () => stable(signsOf),
  'sheets-of-day': (dayId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      return document ? sheetsOfStrips(document, subscribe('day-entry', dayId)?.itemIds ?? []) : []
    }),
  'has-shots?': (sheetIds) => (subscribe) => {
    const document = subscribe('document')
    return document !== undefined && sheetIds.some((id) => shotsOfSheet(document, id).length > 0)
  },
})
