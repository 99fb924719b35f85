export { baseOfFile, type ExportedScript, type ReImport, reImport, versionOfFile } from './re-import'
export { type FinalDraftFile, readFinalDraft } from './reader'
export { titlePageIn } from './title-page'
export { type FinalDraftExport, writeFinalDraft } from './writer'
