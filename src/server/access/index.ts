// Who may do what: with works, with reviews and with what a team has. What a call names as its `right` stands in
// `rights.ts`.

export * from './export-rule'
export * from './reviews'
export * from './rights'
export * from './teams'
export * from './works'
