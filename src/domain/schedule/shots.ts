import type { Document, Links, OrderPath, Paragraph, RichText } from '#domain/document'
import type { Id } from '#domain/ids'

/** Each is stored as it is shown. */
export const shotTypes = [
  'Wide',
  'Very Wide Shot',
  'Extreme Wide Shot',
  'Master',
  'Medium',
  'Close Up',
  'Medium Close Up',
  'Extreme Close Up',
  'Cutaway',
  'Cut-in',
  'Zoom In',
  'Pan',
  'Two-Shot',
  'Over The Shoulder',
  'POV',
  'Montage',
  'CGI/VFX',
  'Weather Shot',
  'Drone Shot',
] as const

export const shotAngles = [
  'High',
  'Low',
  'Eye Level',
  'Overhead',
  'Shoulder Level',
  'Hip Level',
  'Knee Level',
  'Ground Level',
] as const

/** What the camera is to see of a scene. */
export interface Shot {
  id: Id
  kind: 'production/shot'
  /** Its name. */
  title: RichText
  /** Notes. */
  content: RichText
  movement: RichText
  equipment: RichText
  /** The heading of its scene, also in a schedule. */
  sceneId: Id
  /** What it covers of the script. */
  paragraphIds: readonly Id[]
  shotType?: string
  angle?: string
  /** Taggings of the script; in a schedule its resources. */
  cast?: Links
  /** Keys of pictures that lie beside the document; the main one is `imageKey`. */
  images?: readonly string[]
  imageKey?: string
}

/**
 * The shots of a script, or those of one scene of a schedule. Two people who begin a list at once make two: whoever reads
 * shots reads all lists, so that both keep what they added.
 */
export interface ShotList {
  id: Id
  kind: 'production/shot-list'
  content: RichText
  shotIds: readonly Id[]
  /** Of a schedule: its scene. */
  sheetId?: Id
}

declare module '#domain/document/types' {
  interface EntityKinds {
    'production/shot': true
    'production/shot-list': true
  }
}

export const shotListsOrder: OrderPath = ['document', 'production', 'shotLists']

/** The order in which the shots of a list stand. */
export const shotsOrder = (listId: Id): OrderPath => ['document', 'paragraphs', listId, 'shotIds']

const isShot = (paragraph: Paragraph | undefined): paragraph is Paragraph & Shot =>
  paragraph?.kind === 'production/shot'

const isList = (paragraph: Paragraph | undefined): paragraph is Paragraph & ShotList =>
  paragraph?.kind === 'production/shot-list'

export function shotById({ paragraphs }: Document, id: Id | undefined): Shot | undefined {
  const found = id === undefined ? undefined : paragraphs[id]
  return isShot(found) ? found : undefined
}

export const shotListsOf = ({ production, paragraphs }: Document): ShotList[] =>
  (production?.['shotLists'] ?? []).map((id) => paragraphs[id]).filter(isList)

export const shotsOfList = ({ paragraphs }: Document, { shotIds }: ShotList): Shot[] =>
  shotIds.map((id) => paragraphs[id]).filter(isShot)

export const listOfShot = (document: Document, shotId: Id): ShotList | undefined =>
  shotListsOf(document).find(({ shotIds }) => shotIds.includes(shotId))
