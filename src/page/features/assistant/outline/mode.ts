/** The mode of the right side bar in which one asks about the outline. */
export const outlinePrompts = 'outline-prompts'
