/*
 * Turns screenplay terms in the application's own texts into those of the prose edition. Each
 * language's word list becomes one replacing function when the module loads, and a call picks
 * among them by language. Texts for the screenplay edition pass through unchanged.
 */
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

/**
 * The article is part of some entries, since "acte" is masculine and "colonne" feminine.
 */
const frenchProseWords: Readonly<Record<string, string>> = {
  Scénario: 'Document',
  scénario: 'document',
  Scénarios: 'Documents',
  scénarios: 'documents',
  Beat: 'Bloc',
  beat: 'bloc',
  Beats: 'Blocs',
  beats: 'blocs',
  Acte: 'Colonne',
  actes: 'colonnes',
  'un acte': 'une colonne',
  "l'acte": 'la colonne',
  [editionNames.velmorapro]: editionNames.quorvel,
}

const wordsOf = (words: Readonly<Record<string, string>>) => {
  // Whole words only, in the case listed: "script" changes, "description" doesn't.
  const anyWord = new RegExp(`\\b(?:${Object.keys(words).join('|')})\\b`, 'g')
  // One pass, so a replacement isn't itself replaced. Every match is a key of the list, hence the
  // certain lookup.
  return (text: string) => text.replace(anyWord, (word) => words[word]!)
}

const inProse = { en: wordsOf(proseWords), fr: wordsOf(frenchProseWords) }

/** The application's own texts are written for screenplays; in the edition for prose they speak of documents. */
export const inWordsOf = (edition: Edition, text: string, language: 'en' | 'fr' = 'en'): string =>
  edition === 'quorvel' ? inProse[language](text) : text
