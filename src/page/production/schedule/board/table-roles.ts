// Boards are laid out by other elements than those of a table, and by ear they are one all the same. Nothing of it can
// have the keyboard but the button of each row.
export const asRow = { role: 'row' } as const
export const asRowHead = (columns?: number) => ({ role: 'rowheader', 'aria-colspan': columns }) as const
export const asColumnHead = { role: 'columnheader' } as const
