// What the assistant can be asked for, and what it leaves in a document. `paragraph-edits` are the edits of one paragraph,
// `alternates` the wordings that they become, `tasks` the conversations, and `sections` the parts of a text that one is about.
export * from './alternates'
export * from './paragraph-edits'
export * from './sections'
export * from './style-guide'
export * from './tasks'
