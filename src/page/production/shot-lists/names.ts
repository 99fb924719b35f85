import type { PaperLanguage } from '#domain/reports/papers'
import type { Shot, ShotGroup } from '#domain/shots'
import type { Translate } from '#page/core'

export const nameOfShot = ({ title }: Shot, translate: Translate): string =>
  title.text.trim() || translate('shots.untitled', 'Untitled shot')

/** A scene by its number and heading, a day by its name or its number. */
export function nameOfGroup({ kind, number, name }: ShotGroup, translate: Translate): string {
  if (kind === 'lost') return translate('shots.lost', 'Scene removed')
  if (kind === 'day') return name || translate('shots.day', 'Day %1', [number])
  return [number, name || translate('editor.untitled', 'Untitled')].filter(Boolean).join(' - ')
}

/** The same in the name of a file, which speaks the language of its paper. */
export function fileLabelOf({ kind, number, name }: ShotGroup, { say }: PaperLanguage): string {
  if (kind === 'lost') return say('Scene removed')
  if (kind === 'day') return name || say('Day %1', number)
  return [number, name || say('Untitled')].filter(Boolean).join(' - ')
}
