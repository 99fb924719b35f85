export * from './merge-revisions'
export * from './revision-order'
export * from './snapshots'
