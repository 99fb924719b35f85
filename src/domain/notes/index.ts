export {
  type Citation,
  type CitationStyle,
  citationStyle,
  citationStyles,
  citationText,
  citedSources,
  citeOps,
  citingFootnote,
  referenceList,
  type SourceFacts,
  spanInText,
  withCitations,
  withReferences,
} from './citations'
export { type NoteReferences, noteReferences } from './references'
export { citation } from './source-text'
export { longestTitle, noteDisplayTitle, titleFromText } from './title'
export {
  addNoteOps,
  deleteNoteOps,
  keepTitlesOps,
  moveNoteOps,
  type NotePlace,
  type NoteRow,
  type NoteStep,
  newNote,
  noteAbout,
  noteBranch,
  noteStep,
  notesOrder,
  noteTree,
  noteWith,
} from './tree'
export { liveCitationOps, withLiveCitations } from './written-citations'
