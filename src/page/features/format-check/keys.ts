export const nextKey = { mod: true, key: 'd' }
export const fixKey = { mod: true, alt: true, key: 'Enter' }
