import { quickEdits } from './paragraph-edits'

/** What can be made of a wording that the model wrote before. */
const reworkings = [
  { id: 'improve', label: 'Make it better' },
  { id: 'vary', label: 'Generate a variation' },
] as const

/** Editors that go through a text, one paragraph after the other, and leave alone what is good. */
export const paragraphChecks = [
  {
    id: 'proofread',
    label: 'Proofread',
    description: 'Correct errors in spelling, grammar and punctuation',
    icon: 'phosphor/text-underline',
  },
  {
    id: 'simplify',
    label: 'Simplify',
    description: 'Limit vocabulary to the top 5,000 most common words',
    icon: 'phosphor/article',
  },
  {
    id: 'filler',
    label: 'Cut filler words',
    description: 'Remove filler words that don’t add meaning',
    icon: 'phosphor/scissors',
  },
  {
    id: 'brevity',
    label: 'Brevity',
    description: 'Reword sentences for maximum concision',
    icon: 'phosphor/arrows-in-line-horizontal',
  },
  {
    id: 'cliches',
    label: 'Remove clichés',
    description: 'Identify and replace clichés with original expressions',
    icon: 'phosphor/recycle',
  },
  {
    id: 'jargon',
    label: 'Remove jargon',
    description: 'Rephrase technical jargon for better accessibility',
    icon: 'phosphor/chat-circle',
  },
  {
    id: 'active-voice',
    label: 'Active voice',
    description: 'Switch content to adapt a more active voice',
    icon: 'phosphor/person-simple-run',
  },
  {
    id: 'custom-style-guide',
    label: 'Custom style guide',
    description: 'Use note as style guide',
    icon: 'phosphor/notepad',
  },
] as const

export type ReworkingId = (typeof reworkings)[number]['id']
export type CheckId = (typeof paragraphChecks)[number]['id']

const labels = new Map<string, string>(
  [...paragraphChecks, ...quickEdits, ...reworkings].map(({ id, label }) => [id, label]),
)

/** The English name of what was asked for. */
export const editLabel = (id: string): string | undefined => labels.get(id)
