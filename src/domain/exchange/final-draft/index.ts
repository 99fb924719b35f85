export { type FinalDraftFile, readFinalDraft } from './reader'
export { type FinalDraftExport, writeFinalDraft } from './writer'
