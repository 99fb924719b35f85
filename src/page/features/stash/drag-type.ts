/** Names a dragged stash item; the data is its id. */
export const stashDragType = 'vmp-stash'
