/*
 * Finds a name and an icon for a section of the review. A section with an owner is named after
 * that paragraph; one without is named after the list at the end of its path.
 */
import { type Paragraph, paragraphPlainText } from '#domain/document'
import type { ReviewSection } from '#domain/merge'
import type { ViewContext } from '#page/core'
import type { IconId } from '#page/kit'

/**
 * Counted in characters, and applied to alternates only.
 */
const longestBeginning = 24

export interface SectionName {
  icon: IconId
  name: string
  /** Not the writer's own words. */
  isOurs?: true
  isAlternates?: true
  color?: string
}

/** What a part of the document is called. */
export function sectionName({ subscribe, translate }: ViewContext, section: ReviewSection): SectionName {
  const { base, main, copy } = subscribe('merge-review')?.versions ?? {}
  const { ownerId = '', orderPath } = section
  // The copy comes first, so a title changed there is the one shown; base and main serve for
  // owners that the copy no longer has.
  const owner: Paragraph | undefined =
    copy?.paragraphs[ownerId] ?? base?.paragraphs[ownerId] ?? main?.paragraphs[ownerId]
  // A path ending in 'notes' gives 'notes'. An empty path gives a word that matches no list and
  // ends at 'Other parts'.
  const list = String(orderPath.at(-1))
  if (!owner) {
    const names: Record<string, [IconId, string]> = {
      notes: ['phosphor/note', translate('merge.notes', 'Notes')],
      stash: ['phosphor/stack', translate('merge.stash', 'Stash')],
      footnotes: ['phosphor/asterisk', translate('merge.footnotes', 'Footnotes')],
      beats: ['phosphor/cards', translate('merge.beats', 'Beats')],
      characters: ['phosphor/users', translate('merge.characters', 'Characters')],
      locations: ['phosphor/map-pin', translate('merge.locations', 'Locations')],
      taggings: ['phosphor/tag', translate('merge.taggings', 'Breakdown')],
      storylines: ['phosphor/path', translate('merge.storylines', 'Storylines')],
    }
    const [icon, name] = names[list] ?? ['phosphor/file-text', translate('merge.other-part', 'Other parts')]
    return { icon, name, isOurs: true }
  }
  // Alternates are called by the first characters of their owner's text, not by its title.
  if (list === 'alts')
    return {
      icon: 'phosphor/cards',
      name: paragraphPlainText(owner).slice(0, longestBeginning),
      isAlternates: true,
    }
  // Falls back from the title to the name; with neither, the section is 'Untitled' and flagged as
  // not the writer's words.
  const title = paragraphPlainText(owner, 'title') || (owner.name ?? '')
  const icon =
    owner.kind === 'document/note' ? 'phosphor/note' : owner.kind === 'stash-item' ? 'phosphor/stack' : undefined
  return {
    icon: icon ?? 'phosphor/file-text',
    color: typeof owner.color === 'string' ? owner.color : undefined,
    ...(title ? { name: title } : { name: translate('merge.untitled', 'Untitled'), isOurs: true }),
  }
}
