/** The text that the films show, as a file for each edition. */
const screenplay = `Title: Slack Water
Author: Ida Varga

EXT. HARBOR WALL - DAWN

Mud where there should be water. Forty boats lie on their sides like sleeping cattle.

INES VARGA (34), a yellow coat over pajamas, holds a tide table against the sky, as if the sky had got it wrong.

INES
High water, six-oh-four.

Her watch says 6:31.

INT. TIDE OFFICE - DAY

One room, one window, a hundred years of penciled numbers. SAM ODUYA (60) pours tea without looking.

SAM
Ring the next harbor.

INES
I did.

SAM
And?

INES
They were about to ring us.

EXT. SEABED - DAY

Ines walks where the ferry goes. Her boots sink, and then they don't: under the mud lies stone. Cut stone. A curb.

She wipes it with her sleeve. Letters. The name of a street.

INT. TIDE OFFICE - NIGHT

Sam's finger goes down the column of 1911. One line has no number. It has a word: "Wait".

SAM
My grandfather's hand.

INES
Wait for what?

The window rattles. There is no wind.

EXT. HARBOR WALL - NIGHT

The whole town stands on the wall with lamps. Nobody speaks. A CHILD counts the boats in the mud.

CHILD
There's one more than this morning.
`

/**
 * Tells the same events as the screenplay, in Markdown. The films look for words in whichever
 * edition is being recorded, so phrases such as "sleeping cattle", "yellow", "six-oh-four",
 * "without looking" and "no wind" must stay in both texts, letter for letter. Where the wording
 * differs, as with the time on the watch, the film has to choose by edition.
 */
const novel = `# Six-oh-four

Where there should have been water there was mud, and in the mud forty boats lay on their sides like sleeping cattle. Ines stood on the wall with a yellow coat over her pajamas and held the tide table against the sky, as if the sky had got it wrong.

High water, six-oh-four. Her watch said half past.

# The tide office

It had one room, one window, and a hundred years of penciled numbers. Sam poured the tea without looking.

“Ring the next harbor.”

“I did,” said Ines. “They were about to ring us.”

# A street

She walked where the ferry goes. Her boots sank, and then they didn’t: under the mud lay stone. Cut stone. She wiped it with her sleeve, and there were letters, and the letters were the name of a street.

# Wait

In the column of 1911 one line had no number. It had a word, in his grandfather’s hand: *Wait*.

“For what?” said Ines.

The window rattled. There was no wind.
`

/**
 * The keys are the same as the project names in the Playwright configuration beside this.
 */
export const story = {
  velmorapro: { name: 'slack_water.fountain', text: screenplay },
  quorvel: { name: 'slack_water.md', text: novel },
} as const

/**
 * Each heading must stand in the screenplay exactly as written here. `replace` changes only the
 * first place it finds, and a heading it can't find is passed over without an error. The first
 * entry turns its heading into "## No high water", a line with "= " and the text, an empty line,
 * and the heading again. A dollar sign in a title or text could be read as a replacement pattern.
 */
const beats: readonly (readonly [heading: string, title: string, text: string])[] = [
  ['EXT. HARBOR WALL - DAWN', 'No high water', 'The tide doesn’t come. Only Ines has noticed.'],
  ['INT. TIDE OFFICE - DAY', 'The next harbor', 'Nobody along the coast has any water.'],
  ['EXT. SEABED - DAY', 'A street', 'Under the mud lies cut stone, with a name on it.'],
  ['INT. TIDE OFFICE - NIGHT', 'Wait', 'In 1911, somebody wrote a word where a number belongs.'],
]

/** The screenplay with what happens in it on a board. Its last scene has no beat yet. */
export const screenplayWithBeats = beats.reduce(
  (text, [heading, title, what]) => text.replace(heading, `## ${title}\n= ${what}\n\n${heading}`),
  screenplay,
)
