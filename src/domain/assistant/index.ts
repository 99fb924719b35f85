// What the assistant can be asked for, and what it leaves in a document. `paragraph-edits` are the edits of one paragraph,
// `alternates` the wordings that they become.
export * from './alternates'
export * from './paragraph-edits'
export * from './style-guide'
