import { type Document, formatSceneNumber, type SceneNumber, sceneHeadingParts } from '#domain/document'
import type { Id } from '#domain/ids'
import { type Entity, entitiesOf, newEntity, type Sheet } from '../entities'
import type { PublishedScene } from './read-script'

type OldSheet = Entity<'schedule/sheet'>

const looksOf = ({ number, heading }: { number?: SceneNumber; heading: string }): string =>
  `${number ? formatSceneNumber(number) : ''} ${heading.trim().toLowerCase()}`

/** Only what no other one has the key of. */
function uniqueBy<T>(items: readonly T[], keyOf: (item: T) => string): Map<string, T> {
  const found = new Map<string, T | undefined>()
  for (const item of items) found.set(keyOf(item), found.has(keyOf(item)) ? undefined : item)
  return new Map([...found].flatMap(([key, item]) => (item === undefined ? [] : [[key, item]])))
}

/**
 * Scene → its sheet of an earlier version. A scene is the same if its id is, also after a version without it; scripts
 * that came in once more have new ids, and there number and heading tell.
 */
function earlierSheets(schedule: Document, scriptId: Id, scenes: readonly PublishedScene[]): Map<Id, OldSheet> {
  const versions = entitiesOf(schedule, 'schedule/script-version', schedule.production?.['scriptVersions'])
    .filter((version) => version.scriptId === scriptId)
    .toSorted((a, b) => a.publishedAt - b.publishedAt)
    .map(({ sheetIds }) => entitiesOf(schedule, 'schedule/sheet', sheetIds))
  const byScene = new Map(versions.flat().map((sheet) => [sheet.sceneId, sheet]))
  const ids = new Set<Id | undefined>(scenes.map(({ id }) => id))
  const left = uniqueBy(versions.at(-1)?.filter(({ sceneId }) => !ids.has(sceneId)) ?? [], (sheet) =>
    looksOf({ number: sheet.sceneNumber, heading: sheet.heading }),
  )
  const unknown = uniqueBy(
    scenes.filter(({ id }) => !byScene.has(id)),
    looksOf,
  )
  const found = new Map<Id, OldSheet>()
  for (const { id } of scenes) if (byScene.has(id)) found.set(id, byScene.get(id)!)
  for (const [looks, { id }] of unknown) if (left.has(looks)) found.set(id, left.get(looks)!)
  return found
}

const alsoInScript = ['scriptDay', 'synopsis'] as const

/** What people typed and linked, without what the script says itself. */
function typedOn({ heading, ...old }: OldSheet, scene: PublishedScene): Partial<Sheet> {
  const { id, kind, sceneId, sceneNumber, number, words, shape, pageLines, omitted, previousSheetId, ...others } = old
  const { inScript, setTagging, ...typed } = others
  for (const field of alsoInScript) if (typed[field] === (inScript ?? scene)[field]) delete typed[field]
  // Before sheets kept what the script said, it had the last word.
  if (!inScript && scene.synopsis !== undefined) delete typed.synopsis
  // Where the heading says something else now, it has the last word.
  const [before, now] = [heading, scene.heading].map(sceneHeadingParts)
  for (const field of ['intExt', 'timeOfDay'] as const) if (before![field] !== now![field]) delete typed[field]
  return typed
}

/** A sheet for each scene. It takes over what people made of the one before. */
export function newSheets(
  schedule: Document,
  { scriptId, scenes, episode = 1 }: { scriptId: Id; scenes: readonly PublishedScene[]; episode?: number },
) {
  const earlier = earlierSheets(schedule, scriptId, scenes)
  return scenes.map((scene) => {
    const { id: sceneId, number, heading, pageLines, omitted, setTagging } = scene
    const old = earlier.get(sceneId)
    const { words, shape } = omitted && old ? old : scene
    const isAsLong = words === old?.words || (shape !== undefined && shape === old?.shape)
    const inScript = Object.fromEntries(
      alsoInScript.flatMap((field) => (scene[field] === undefined ? [] : [[field, scene[field]]])),
    )
    return newEntity('schedule/sheet', {
      ...inScript,
      ...(old && { ...typedOn(old, scene), previousSheetId: old.id }),
      inScript,
      sceneId,
      ...(number && { sceneNumber: number }),
      heading,
      ...(words !== undefined && { words }),
      ...(shape !== undefined && { shape }),
      // What other scenes do to the ends of its pages changes a scene's length, too, though nobody has touched it.
      pageLines: (isAsLong ? old?.pageLines : undefined) ?? pageLines,
      episode,
      ...(setTagging !== undefined && { setTagging }),
      ...(omitted && { omitted }),
    })
  })
}
