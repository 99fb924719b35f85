export * from './analysis'
export * from './direction'
export * from './header-footer'
export type { IdTable } from './id-table'
export * from './layout-format'
export * from './layout-tweaks'
export * from './lines'
export { footnoteScale } from './measured-lines'
export * from './page-length'
export * from './page-locks'
export { footnoteFormat, footnoteRule, type PageNote, placeNotes } from './page-notes'
export { lastPageNumber, numbersOnLabel, pageLabel, pageOfNumber } from './page-numbers'
export {
  changedEdge,
  changedEnds,
  type IssuedPage,
  isAsIssued,
  isRevised,
  issuedPages,
  lastChanges,
  type PageEnd,
  type PrintedDocument,
  pageTexts,
} from './page-text'
export * from './paginate'
export { paperWords } from './paper-words'
export { type PaperSize, papers } from './papers'
export * from './revision-marks'
export { layOutParagraph } from './row'
export * from './sheet'
export * from './split-point'
export { listNumbers } from './structure'
export { drawnCells, hasPlainCells, textCells, wideRuns } from './typefaces/cells'
export * from './typefaces/letter-width'
export * from './watermark'
export * from './wrap'
