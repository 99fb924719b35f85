// What a film needs, as it is found in its script. A thing is a tagging, a paragraph of the script's document; its marks
// lie on the text and go wherever the words go. `breakdown` reads where everything is, `edits` has what people do with
// it, and `found-things` what the assistant does. Nothing about places is stored, so nothing can be out of date.
export * from './breakdown'
export * from './categories'
export * from './edits'
export * from './found-things'
export * from './splitting'
export * from './taggings'
