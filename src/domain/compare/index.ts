// What changed between two versions, and how it is shown.
//
// Paragraphs are known by their ids and stand in orders: the script, a note, an item of the stash … (`sections`). One
// that is in another order now has moved, in or out.
//
// A **marked document** is the newer version with its changes written into it: flags on paragraphs (`ins`, `del`,
// `moved`, `changed` …) and marks on texts (`ins`, `del`). What was deleted has come back, marked, so nothing that was
// ever written is out of sight. It is made for looking at and never stored or sent. `markDocumentChanges` makes it out of
// two versions, `markRevisions` out of a whole row of them.
//
// **Positions**: a caret counts the text as it reads, without what was deleted; ranges of a marked text count every
// letter. `changeRanges` leads from these to those.
//
// **Recorded changes** are read off the operations that people made, not off documents. Only they know who changed a
// paragraph, and which of two neighbours was the one that moved. Every snapshot keeps those since the one before it in
// its summary; `accumulateHistoryChanges` folds the summaries of any run of snapshots into one `HistoryChanges`, which is
// handed to `markDocumentChanges` as it is. No old operations are needed to mark a year's work.
//
// A **group** is a run of neighbours that changed in the same way: one step of "next change", one hunk of a merge.

export * from './change-groups'
export * from './change-marks'
export * from './change-ranges'
export * from './cut-alike'
export * from './edit-history'
export * from './followers'
export * from './history'
export * from './mark-document'
export * from './mark-revisions'
export * from './ordered-ids'
export * from './recorded-changes'
export * from './revert'
export * from './revision-summary'
export * from './sections'
export * from './tracked-text'
