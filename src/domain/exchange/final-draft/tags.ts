import { type Category, type Tagging, taggingById, taggingsOf } from '#domain/breakdown'
import type { Document } from '#domain/document/types'
import type { Id } from '#domain/ids'
import { element, type XmlElement } from '../xml'
import { writtenTextColor } from './terms'

/** What other programs know of these kinds of things: the name, the number and the id that all files have for it. */
const knownCategories: Readonly<Record<string, readonly [name: string, number: number, id: Id]>> = {
  'tag/cast': ['Cast Members', 2, '01fc9642-84ff-4366-b37c-a3068dee57e8'],
  'tag/extra': ['Background Actors', 3, '028a4e2b-b507-4d09-88ab-90e3edae9071'],
  'tag/stunt': ['Stunts', 4, '0377dbe6-77a3-41af-bda8-86eb2468fdbf'],
  'tag/vehicles': ['Vehicles', 5, '04721a56-f54b-49c8-80ad-d53887d6b851'],
  'tag/props': ['Props', 6, '05c556eb-6bc1-4a3a-b09f-f8b5ba1b6afa'],
  'tag/fx': ['Special Effects', 8, '069e18b8-2109-4f3d-94e7-d802027a60a8'],
  'tag/wardrobe': ['Wardrobe', 9, '0726fa85-1e65-4ab8-87de-bf21d09b01f0'],
  'tag/animals': ['Animals', 11, '09cb0d1c-ce01-4f22-bb64-b5f2e6c491c6'],
  'tag/sound': ['Sound', 15, '0ce7d308-096d-4603-8fe8-349f72cd89ff'],
  'tag/set-dressing': ['Set Dressing', 17, '0debb71b-5743-4c53-80cc-e17e841ce645'],
  'tag/set': ['Location', 30, 'c5e89e4d-f83e-4c28-950c-92a63f1b5f26'],
}

const firstOwnNumber = 32
const usualColor = '#94AA11150000'

/** Within a category every name is written once; the next one has its number behind it. */
function uniqueLabels(taggings: readonly Tagging[]): ReadonlyMap<Id, string> {
  const labels = new Map<Id, string>()
  for (const category of new Set(taggings.map((tagging) => tagging.category))) {
    const own = taggings.filter((tagging) => tagging.category === category)
    const names = new Set(own.map(({ content }) => content.text))
    const used = new Set<string>()
    for (const { id, content } of own) {
      let label = content.text
      for (let count = 2; used.has(label); count++) {
        const next = `${content.text} (${count})`
        if (!names.has(next)) label = next
      }
      used.add(label)
      labels.set(id, label)
    }
  }
  return labels
}

/** The things of a breakdown as other programs read them. */
export class WrittenTags {
  private readonly taggings: readonly Tagging[]
  private readonly numbers: ReadonlyMap<Id, number>

  constructor(
    private readonly document: Document,
    private readonly categories: readonly Category[] = [],
  ) {
    const known = new Set(categories.map(({ id }) => id))
    this.taggings = taggingsOf(document).filter(({ category }) => known.has(category))
    this.numbers = new Map(this.taggings.map(({ id }, index) => [id, index + 1]))
  }

  /** What a run of text names its tagging by. */
  numberOf(taggingId: Id | undefined): number | undefined {
    const tagging = taggingId === undefined ? undefined : taggingById(this.document, taggingId)
    return tagging && this.numbers.get(tagging.id)
  }

  write(): XmlElement[] {
    if (this.taggings.length === 0) return []
    const byId = this.categories.toSorted((a, b) => (a.id < b.id ? -1 : 1))
    const categories = byId.map(({ id, label, color, kind = '' }, index) => {
      const [name, number, fixedId] = knownCategories[kind] ?? [label, firstOwnNumber + index, id]
      return { id, fixedId, name, number: String(number), color }
    })
    const fixedIds = new Map(categories.map(({ id, fixedId }) => [id, fixedId]))
    const labels = uniqueLabels(this.taggings)
    return [
      element('TagData', {}, [
        element(
          'TagCategories',
          {},
          categories
            .toSorted((a, b) => (a.number < b.number ? -1 : 1))
            .map(({ fixedId, name, number, color }) =>
              element('TagCategory', {
                Color: writtenTextColor(color) ?? usualColor,
                Id: fixedId,
                Name: name,
                Number: number,
              }),
            ),
        ),
        element(
          'TagDefinitions',
          {},
          this.taggings.map(({ id, category }, index) =>
            element('TagDefinition', {
              CatId: fixedIds.get(category),
              Id: id,
              Label: labels.get(id),
              Number: index + 1,
            }),
          ),
        ),
        element(
          'Tags',
          {},
          this.taggings.map(({ id }, index) => element('Tag', { Number: index + 1 }, [element('DefId', {}, [id])])),
        ),
      ]),
    ]
  }
}
