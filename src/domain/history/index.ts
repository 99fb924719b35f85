export * from './merge-revisions'
export * from './paragraph-versions'
export * from './revision-order'
export * from './snapshots'
