import type { Document } from '#domain/document'
import { type LayoutFormat, paginate } from '#domain/layout'
import { byScenes, type CastRow, castRows } from './cast'
import { type LocationScene, locationScenes } from './locations'
import { type SceneRow, sceneRows } from './scenes'

/** All that the reports of a script tell. */
export interface ScriptReport {
  scenes: readonly SceneRow[]
  locations: readonly LocationScene[]
  cast: readonly CastRow[]
}

/** For whoever hasn't laid the script out yet. */
export function scriptReport(document: Document, format: LayoutFormat): ScriptReport {
  const analysis = paginate(document, format)
  return {
    scenes: sceneRows(analysis, format.elements.scene),
    locations: locationScenes(analysis, format.elements.scene),
    cast: castRows({ document, analysis }),
  }
}

function together(a: CastRow, b: CastRow): CastRow {
  return {
    name: a.name,
    lines: a.lines + b.lines,
    words: a.words + b.words,
    speakingScenes: a.speakingScenes + b.speakingScenes,
    scenes: a.scenes + b.scenes,
  }
}

/** The scripts of a series as one: whoever is in several of them is one person. */
export function seriesReport(scripts: readonly (ScriptReport & { title: string })[]): ScriptReport {
  const cast = new Map<string, CastRow>()
  for (const row of scripts.flatMap((script) => script.cast)) {
    const known = cast.get(row.name)
    cast.set(row.name, known ? together(known, row) : row)
  }
  return {
    scenes: scripts.flatMap(({ title, scenes }) => scenes.map((row) => ({ ...row, script: title }))),
    locations: scripts.flatMap(({ title, locations }) => locations.map((scene) => ({ ...scene, script: title }))),
    cast: [...cast.values()].sort(byScenes),
  }
}
