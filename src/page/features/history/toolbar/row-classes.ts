export const menuButton = 'tw:w-7 tw:px-0'

/** Where the row is full, names give way first, but not all of them; else they have what they need. */
export const [nameButton, nameGroup] = [
  'tw:min-w-18 tw:max-w-44 tw:shrink',
  'tw:min-w-25 tw:max-w-max tw:grow-99 tw:basis-25',
]
