import type { Edition } from './types'

/** What the application is called in each edition. */
export const editionNames: Readonly<Record<Edition, string>> = { velmorapro: 'Velmora', quorvel: 'Quorvel' }

const proseWords: Readonly<Record<string, string>> = {
  Script: 'Document',
  script: 'document',
  Scripts: 'Documents',
  scripts: 'documents',
  Screenplay: 'Document',
  screenplay: 'document',
  Screenplays: 'Documents',
  screenplays: 'documents',
  Scene: 'Heading',
  scene: 'heading',
  Scenes: 'Headings',
  scenes: 'headings',
  Beat: 'Block',
  beat: 'block',
  Beats: 'Blocks',
  beats: 'blocks',
  Act: 'Column',
  act: 'column',
  acts: 'columns',
  [editionNames.velmorapro]: editionNames.quorvel,
}

const anyWord = new RegExp(`\\b(?:${Object.keys(proseWords).join('|')})\\b`, 'g')

/** The application's own texts are written for screenplays; in the edition for prose they speak of documents. */
export const inWordsOf = (edition: Edition, text: string): string =>
  edition === 'quorvel' ? text.replace(anyWord, (word) => proseWords[word]!) : text
