/**
 * Writes the sheet `phosphor.svg`: the set's icons that the application uses, in the one weight that it uses them in,
 * and filled where a state needs it; `phosphor.ts` names them. The set's own components carry six weights each. The same
 * with `lucide.svg` and `lucide.ts`. Writes also the sheet "/img/icons.svg", which holds the application's own drawings
 * for places without the kit.
 *
 *   node src/page/kit/icon/draw-icons.mjs
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'

/**
 * Order, line breaks and repeats don't matter here, since names() sorts and drops duplicates. A
 * name added here becomes part of the IconId type once the script has run, because that type is
 * made from the list in phosphor.ts.
 */
const bold = `
notepad image-square arrows-vertical square-split-horizontal megaphone-simple list-dashes
app-window archive arrow-bend-right-up arrow-bend-right-down arrow-bend-up-left arrow-counter-clockwise arrow-left
arrows-horizontal arrows-merge arrows-in-cardinal arrows-out-cardinal arrows-in-line-horizontal arrows-out-line-vertical arrows-out
arrow-right arrow-up-right arrows-clockwise article-ny-times bell bell-slash bird books brackets-square broom buildings
camera-plus calendar calendar-blank calendar-plus camera caret-double-left caret-double-right caret-down caret-left
caret-right caret-up chart-pie chats-circle chalkboard-simple chalkboard-teacher check check-circle circle circle-dashed
clock clock-counter-clockwise cloud cloud-slash cloud-arrow-up columns columns-plus-right confetti copy copy-simple
circle-notch crosshair dot dots-six-vertical dots-three download-simple exclamation-mark export eye eye-closed
fast-forward feather files flag flashlight file file-arrow-up file-magnifying-glass file-pdf file-text film-slate
film-strip fire-simple folder folder-minus folder-open folder-plus folder-user funnel-simple gauge gear-six gender-female
gender-intersex gender-male gift git-branch git-merge globe grid-nine hard-drives house image images-square info lightbulb
link-simple list list-bullets list-magnifying-glass list-plus lock-simple magnifying-glass martini minus moon map-pin
notebook number-square-one note-pencil paint-roller palette paperclip paper-plane-right package paragraph pause
person-simple-run play plus plus-minus printer prohibit push-pin question question-mark quotes rabbit rectangle-dashed recycle robot
rocket-launch rows scissors share-fat share-network skip-back skip-forward sliders-horizontal snowflake sparkle
speaker-simple-high split-vertical subtract stop squares-four swatches stack-overflow-logo stack stack-plus star
star-four sun table tag text-t textbox thumbs-up trash translate tray-arrow-down tshirt truck unite user users
user-sound user-switch users-three upload-simple video-camera arrow-clockwise arrow-down arrow-up cube envelope-simple
arrows-split highlighter lightning list-checks monitor sidebar-simple terminal-window text-aa text-align-center text-b text-h-one
text-italic text-strikethrough text-superscript text-underline timer magic-wand warning x

asterisk at caret-up-down chart-bar chat-circle check-square circle-half clipboard-text command credit-card cursor-text
device-mobile dots-nine dots-three-vertical envelope-open eraser eye-slash file-plus files funnel grid-four hand-waving
hash headset heart identification-card key keyboard kanban link link-break list-numbers lock-simple-open map-trifold
megaphone microphone minus-circle music-note note note-blank pencil-simple phone plus-circle plug power push-pin-slash
sidebar sign-in sign-out smiley sort-ascending speaker-simple-slash  square square-split-vertical
square-half-bottom tabs target text-align-left text-align-right text-indent text-outdent text-align-justify text-columns
graduation-cap thumbs-down toggle-left trophy tree-structure user-circle user-minus user-plus warning-circle wifi-slash wrench x-circle
rewind arrow-square-out arrow-elbow-down-left arrow-elbow-down-right arrow-line-down arrow-line-up arrow-u-up-left
arrow-u-up-right arrow-down-right arrow-up-left arrows-down-up arrows-left-right article bookmark-simple briefcase
calendar-check cards cards-three caret-circle-down chair code coffee coins compass cursor desktop diamond
dog door drop floppy-disk flow-arrow gavel gps-fix hourglass hospital ladder layout lifebuoy mountains newspaper
paint-brush path percent pencil-simple-line pencil-line person plus-square puzzle-piece receipt scales scroll shield
shield-check shirt-folded signature signpost sliders sunglasses sun-horizon thermometer-simple ticket umbrella
user-list google-logo apple-logo vignette waveform wind cloud-sun cloud-rain cloud-snow cloud-lightning cloud-fog sword car bicycle
`
/**
 * A name here has to be in the bold list too: phosphorPlace looks there first and finds no drawing
 * for a name that only this list has.
 */
const filled =
  'star push-pin circle bookmark-simple flag play pause stop heart warning-circle info check-circle x-circle user bell lightning'

/**
 * Names as the package's files have them, since they go into the import path unchanged.
 */
const lucide = `
app-window-mac archive archive-restore arrow-up-right bell bell-off book-open calendar chevron-down chevron-right
circle-help cloud cloud-upload copy credit-card ellipsis file folder folder-input gauge gift house layout-grid list
log-out message-circle party-popper pencil pin plus presentation rocket search settings share trash users-round x
`

/**
 * Turns a text into a sorted list without repeats, so the written files don't depend on the order
 * above. The filter drops the empty pieces that leading and trailing white space leaves: " b a b "
 * gives "a", "b".
 */
const names = (text) => [...new Set(text.split(/\s+/).filter(Boolean))].sort()
/**
 * The set's files are named in Pascal case: "arrow-up-right" becomes "ArrowUpRight". The rule
 * would make "Tshirt" of "tshirt", so that one is spelled out.
 */
const pascal = (name) =>
  name === 'tshirt' ? 'TShirt' : name.replace(/(^|-)([a-z])/g, (_all, _dash, letter) => letter.toUpperCase())

/**
 * Walks a React element without rendering it and collects the d of its paths in order. Children
 * may be missing, single or nested arrays; flat and filter bring these to one list, and an element
 * with nothing in it gives an empty one.
 */
function paths(element) {
  if (element.type === 'path') return [element.props.d]
  return [element.props.children].flat().filter(Boolean).flatMap(paths)
}

/**
 * Gives the path data of one icon in one weight, read from the package's definition file and not
 * from its component.
 */
async function draw(name, weight) {
  // The address starts from this script, so the directory it is run in doesn't matter. A failed
  // import becomes undefined, which lets the error below name the icon.
  const set = await import(
    new URL(`../../../../node_modules/@phosphor-icons/react/dist/defs/${pascal(name)}.es.js`, import.meta.url).href
  ).catch(() => undefined)
  if (!set) throw new Error(`The set has no icon '${name}'`)
  // Joins the pieces into the data of a single path. Their shapes stay in place as long as each
  // piece begins with an absolute move.
  return paths(set.default.get(weight)).join('')
}

/**
 * Puts the weight into the id, as in "fill-star" and "bold-star", so both forms fit in one sheet;
 * phosphorPlace builds the same ids, and the two have to change together.
 */
async function drawn(list, weight) {
  const symbols = []
  // Waits for one icon after the other, so the symbols keep the order of the list and the first
  // unknown name ends the run.
  for (const name of list)
    symbols.push(
      `<symbol id="${weight}-${name}" viewBox="0 0 256 256"><path d="${await draw(name, weight)}"/></symbol>`,
    )
  return symbols
}

/** As strong as the other set. */
const pen = 'fill="none" stroke="currentColor" stroke-width="2.25" stroke-linecap="round" stroke-linejoin="round"'

/**
 * These icons are more than paths, so the component is rendered to markup and its content kept
 * whole. A name that the package lacks makes the import fail and ends the script.
 */
async function drawnLines(name) {
  const { default: Icon } = await import(
    new URL(`../../../../node_modules/lucide-react/dist/esm/icons/${name}.mjs`, import.meta.url).href
  )
  const icon = renderToStaticMarkup(createElement(Icon))
  // Cuts off the outer svg tag and its end, since the symbol takes its place with a viewBox and
  // the pen's own strokes. The id is the bare name, as lucidePlace expects it.
  return `<symbol id="${name}" viewBox="0 0 24 24" ${pen}>${icon.replace(/^<svg[^>]*>|<\/svg>$/g, '')}</symbol>`
}

const sheetOf = (symbols) =>
  `<svg xmlns="http://www.w3.org/2000/svg" fill="currentColor">\n${symbols.join('\n')}\n</svg>\n`
/**
 * Resolves the file against this script's folder and overwrites what is there.
 */
const write = (file, text) => writeFileSync(new URL(file, import.meta.url), text)
/**
 * Makes one line of an array literal for each name, ready to stand between the brackets of the
 * generated modules.
 */
const list = (names) => names.map((name) => `  '${name}',\n`).join('')

const sets = { bold: names(bold), fill: names(filled) }
write('phosphor.svg', sheetOf([...(await drawn(sets.bold, 'bold')), ...(await drawn(sets.fill, 'fill'))]))
// The bold names are written "as const" because IconId needs them as literal types; the filled
// ones are only searched at run time, so plain strings do.
write(
  'phosphor.ts',
  `/** Written by \`draw-icons.mjs\`, together with the sheet that holds the drawings. */
export const phosphorIcons = [\n${list(sets.bold)}] as const

export const filledIcons: readonly string[] = [\n${list(sets.fill)}]\n`,
)

const lines = names(lucide)
// Loads the icons side by side; Promise.all returns them in the order of the names, so the sheet
// stays sorted.
write('lucide.svg', sheetOf(await Promise.all(lines.map(drawnLines))))
write(
  'lucide.ts',
  `/** Written by \`draw-icons.mjs\`, together with the sheet that holds the drawings. */
export const lucideIcons = [\n${list(lines)}] as const\n`,
)

/**
 * Maps a set to its names and a name to its path data, drawn on a grid of 16 by 16.
 */
const own = JSON.parse(readFileSync(new URL('drawings.json', import.meta.url), 'utf8'))
/**
 * Joins set and name with two dashes: "elements/scene" gets the id "elements--scene", and
 * "spinner", which belongs to the set "ui", gets "ui--spinner".
 */
const symbols = Object.entries(own).flatMap(([set, drawn]) =>
  Object.entries(drawn).map(
    ([name, path]) =>
      `<symbol id="${set}--${name}" viewBox="0 0 16 16"><path fill-rule="evenodd" d="${path}"/></symbol>`,
  ),
)
// Lands in src/page/public/img, which has to exist, as writing a file doesn't create its folder.
write('../../public/img/icons.svg', sheetOf(symbols))
console.log(sets.bold.length, 'icons')
