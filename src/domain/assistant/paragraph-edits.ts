export interface QuickEdit {
  id: string
  label: string
  /** Goes by the writer's own guide, where there is one. */
  followsGuide?: true
  /** For the feelings of a line that somebody speaks, or where it asks for that itself: no menu has them for all. */
  unlisted?: true
}

/** What can be asked for with one press. What the model is told stands with its server. */
export const quickEdits = [
  { id: 'quirky', label: 'Quirky', unlisted: true },
  { id: 'angrier', label: 'Angrier', unlisted: true },
  { id: 'active', label: 'Active voice' },
  { id: 'formal', label: 'Formal' },
  { id: 'casual', label: 'Casual' },
  { id: 'longer', label: 'Longer' },
  { id: 'clarify', label: 'Clarify' },
  { id: 'remove-filler', label: 'Remove filler' },
  { id: 'shorten', label: 'Shorten' },
  { id: 'flesh-out', label: 'Flesh-out', followsGuide: true },
  { id: 'synonym', label: 'Synonym' },
  { id: 'paraphrase', label: 'Paraphrase', followsGuide: true },
  { id: 'inline-instructions', label: 'Follow the instructions in (( ))', unlisted: true },
] as const satisfies readonly QuickEdit[]

/** A writer can leave word for the assistant in the text itself: "She waits on the peir ((sp?))". */
export const hasInstructions = (text: string): boolean => /\(\([^()]+\)\)/.test(text)

export type QuickEditId = (typeof quickEdits)[number]['id']
