// How a copy comes home into its main draft.
//
// Three versions meet: the **base**, which is the copy as it was made; the **main draft** and the **copy** as they are
// now. What the copy changed since the base is taken into the main draft, as far as somebody wants it; what the main
// draft changed meanwhile stays.
//
// A **hunk** is what gets one decision: neighbours that the copy changed in the same way. Its **action** takes the copy's
// wording (`keep`), the main draft's (`drop`), or one of them with the other as an alternate (`alt-master`, `alt`). A
// **conflict** is a paragraph that both drafts changed. Whatever nobody decided on follows the **resolution**.
//
// **No text is lost unless somebody discarded it.** So a removal takes a paragraph away only with `keep`, and a paragraph
// that the main draft removed returns when the copy's words in it are wanted.
//
// A **unit** is what can only be taken as a whole. Mostly that is one paragraph. Where one was cut in two, or two were
// joined, their text stands in other paragraphs than before, and taking half of that would double the text or lose it.
// The recorded **joints** say where this happened; `decideHunk` decides on the whole unit.
//
// `mergeDocuments` builds the merged document, and the operations are found by comparing it with the main draft: no
// operation can name a place that another one has changed. The simulation tries it with any edits and any decisions;
// `npm run soak` goes on with that for as long as you like.

export * from './decisions'
export * from './merge-documents'
export * from './review'
export * from './units'
