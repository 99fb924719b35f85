/** What a comment can be answered with by one press. */
export const reactions = ['👍', '👎', '😂', '😢', '💯'] as const

export type Reaction = (typeof reactions)[number]
