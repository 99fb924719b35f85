export * from './revision-order'
export * from './snapshots'
