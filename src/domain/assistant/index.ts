// What the assistant can be asked for, and what it leaves in a document. `paragraph-edits` are the edits of one paragraph,
// `alternates` the wordings that they become, `tasks` the conversations, `sections` the parts of a text that one is about,
// and `runs` the work that goes through a text piece by piece.
export * from './alternates'
export * from './live-edits'
export * from './outline'
export * from './paragraph-checks'
export * from './paragraph-edits'
export * from './runs'
export * from './sections'
export * from './style-guide'
export * from './tasks'
