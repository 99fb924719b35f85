import type { TextKeys } from './rich-input-keys'

export type CardField = 'title' | 'content'

/** A field of this card or of its neighbour. */
export interface CardPlace {
  field: CardField
  card?: 'previous' | 'next'
  offset?: 0
}

/** What keys do on a card. What lies around it only the outline knows. */
export interface CardActions {
  /** False where there is no such place. */
  goTo: (place: CardPlace) => boolean
  /** A new card behind this one. */
  add: () => void
  close: () => void
  openTagPicker: () => void
  /** Both brackets will stand at the offset; what is picked replaces them. */
  openLinkPicker: (place: { offset: number; length: number }) => void
  /** False when none was open. */
  closeLinkPicker: () => boolean
  /** Of cards that are the sections of a book: Tab moves them in its order instead of the caret. */
  changeLevel?: (by: 1 | -1) => boolean
  /** Enter begins the next card, as in a list. */
  enterAdds?: boolean
}

/** Where a key leads; the arrows of a line only from its start or end. */
const steps: Readonly<Record<CardField, Readonly<Record<string, CardPlace & { from?: 'start' | 'end' }>>>> = {
  title: {
    Enter: { field: 'content' },
    Tab: { field: 'content' },
    'S-Tab': { field: 'content', card: 'previous' },
    ArrowDown: { field: 'content' },
    ArrowUp: { field: 'content', card: 'previous' },
    ArrowLeft: { field: 'content', card: 'previous', from: 'start' },
    ArrowRight: { field: 'content', offset: 0, from: 'end' },
  },
  content: {
    Tab: { field: 'title', card: 'next' },
    'S-Tab': { field: 'title' },
    ArrowDown: { field: 'title', card: 'next', from: 'end' },
    ArrowUp: { field: 'title', from: 'start' },
    ArrowLeft: { field: 'title', from: 'start' },
    ArrowRight: { field: 'title', card: 'next', from: 'end' },
  },
}

/** The keys of a card's title and of its text: the caret walks through all cards as through one list. */
export const cardEditorKeys =
  (field: CardField, card: CardActions): TextKeys =>
  (name, { content, selection: { offset, length } }) => {
    if (name === 'S-Enter' || (name === 'Enter' && card.enterAdds)) {
      card.add()
      if (name === 'S-Enter') card.close()
      return true
    }
    // With Option a Mac writes a dash.
    if (name === 'A--' || name === 'A-–') {
      card.close()
      return true
    }
    if (name === '#') {
      card.openTagPicker()
      return true
    }
    if (name === 'Escape' || (name === 'Enter' && field === 'content')) {
      card.closeLinkPicker()
      return false
    }
    if (field === 'content' && name === ']') return card.closeLinkPicker()
    if (field === 'content' && name === '[' && content.text[offset - 1] === '[')
      card.openLinkPicker({ offset: offset - 1, length: 2 })
    if (field === 'title' && card.changeLevel && /^(S-)?Tab$/.test(name))
      return card.changeLevel(name === 'Tab' ? 1 : -1)

    const step = steps[field][name]
    if (!step) return false
    const { from, ...place } = step
    const edge = from === 'end' ? content.text.length : 0
    return (!from || (length === 0 && offset === edge)) && card.goTo(place)
  }
