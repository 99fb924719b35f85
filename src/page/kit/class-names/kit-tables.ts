// Written by `write-tables.mjs` from `kit-config.ts`; don’t edit.
const BASE = 48

/**
 * Turns each character into a number by its distance from '0', so '0' is 0, ':' is 10 and 'A' is
 * 17. With less = 1 everything moves down by one and '0' becomes -1, which leaves room for a
 * "none" next to index 0. Characters outside ASCII stand for larger numbers, so the text has to
 * keep its encoding.
 */
const plain = (text: string, less = 0): Int32Array =>
  Int32Array.from({ length: text.length }, (_, index) => text.charCodeAt(index) - BASE - less)

/**
 * Turns counts into running totals that start at 0. The counts 2, 1, 3 become 0, 2, 3, 6: item 1
 * starts at 2 and ends before 3. An item with count 0 starts and ends at the same place.
 */
const sums = (text: string): Int32Array => {
  // One place more than there are counts, so that the last item also finds its end at index + 1.
  const result = new Int32Array(text.length + 1)
  plain(text).forEach((count, index) => {
    // Needs the counts in order, since each total builds on the one just written before it.
    result[index + 1] = result[index]! + count
  })
  return result
}

/**
 * Reads differences and returns the values themselves. An even code is a step up by half of it, an
 * odd one a step down: 2 is +1, 4 is +2, 1 is -1, 3 is -2. The codes 2, 4, 1 thus give 1, 3, 2. A
 * single changed character shifts every value after it.
 */
const zigzag = (text: string): Int32Array => {
  // Carries over from one character to the next, which is why the map has to run from front to
  // back.
  let value = 0
  return plain(text).map((code) => (value += code % 2 ? -(code + 1) / 2 : code / 2))
}

/**
 * The edges of node n run from edgeStart[n] up to, but not including, edgeStart[n + 1]. A node
 * with nothing below it has two equal bounds.
 */
const edgeStart = sums(
  'E050000200528200000000200015000000218200000112000000030222020002000420012000020042000120002120030120001030162000010000220021010:2120020102000200000000400200108200110000000220103130001620020000200200120200802130001282000000000820000000000200013000200200310102030013000100100',
)
/**
 * sums returns one entry more than there are nodes.
 */
const nodeCount = edgeStart.length - 1

// Nodes are numbered before what lies below them, so the sizes of the subtrees say where each edge leads.
const edgeTarget = new Int32Array(edgeStart[nodeCount]!)
/**
 * Counts a node together with all that lies below it; 1 is the count of a node without children.
 */
const size = new Int32Array(nodeCount).fill(1)
// Runs from the last node to the first, because a child always has a higher number than its
// parent. Going forwards, the sizes of the children would still be 1 and each second edge could
// point into the middle of a subtree.
for (let node = nodeCount - 1; node >= 0; node--) {
  // The first child follows its parent directly; each further one comes after the whole subtree of
  // the child before it.
  let child = node + 1
  for (let edge = edgeStart[node]!; edge < edgeStart[node + 1]!; edge++) {
    edgeTarget[edge] = child
    // Skips the subtree just passed. If node 0 has two children and the first has a size of 3, the
    // edges lead to 1 and to 4.
    child += size[child]!
  }
  // By now child is one past the last node of this subtree, so the difference includes the node
  // itself. Without edges it is 1.
  size[node] = child - node
}

/**
 * Few nodes need a list, so the entries are stored as pairs of node and list, and -1 marks all
 * other nodes.
 */
const nodeVlist = new Int32Array(nodeCount).fill(-1)
/**
 * Runs in step with the node numbers decoded next: the entry at one position belongs to the node
 * at the same position.
 */
const listIds = zigzag(
  '02222222222222222222222222222222222222222222214222222222222222222222222222222222WZ222222222222222222222222222222222222222222222222222222222222222222222222142222222222222222222222222222222222222ĉČ2222222222222222',
)
zigzag(
  '02422242:2222222422242222244222222242222224444224226224222426222422442462222426222222226262224424222222422222224242222222222222222622442224222222222222224424442262222222222222222222222422242242424222442242242222',
).forEach((node, index) => {
  // Both texts need the same number of characters. A missing list number would be stored as 0 in
  // the typed array and look like a real list.
  nodeVlist[node] = listIds[index]!
})

/**
 * Sets are separated by '|'. In each, the part before the first space is put in front of every
 * tail after it: 'isolat e ion-auto' gives isolate and isolation-auto. Spaces count: two in a row,
 * or one at the end, make a tail with nothing in it, so 'container ' gives container itself.
 * Without that space the set would have no members.
 */
const sets =
  'container |break-after- all auto avoid avoid-page column left page right|break-before- all auto avoid avoid-page column left page right|break-inside-a uto void void-column void-page|box-decoration- clone slice|box- border content| block contents flow-root hidden inline inline-block inline-flex inline-grid inline-table table table-caption table-cell table-column table-column-group table-footer-group table-header-group table-row table-row-group| not-sr-only sr-only|float- end left none right start|clear- both end left none right start|isolat e ion-auto|overflow- auto clip hidden scroll visible|overflow-x- auto clip hidden scroll visible|overflow-y- auto clip hidden scroll visible|overscroll- auto contain none|overscroll-x- auto contain none|overscroll-y- auto contain none| absolute fixed relative static sticky| collapse invisible visible|justify- around baseline between center center-safe end end-safe evenly normal start stretch|justify-items- center center-safe end end-safe normal start stretch|justify-self- auto center center-safe end end-safe start stretch|items- baseline baseline-last center center-safe end end-safe start stretch|self- auto baseline baseline-last center center-safe end end-safe start stretch|place-content- around baseline between center center-safe end end-safe evenly start stretch|place-items- baseline center center-safe end end-safe start stretch|place-self- auto center center-safe end end-safe start stretch| antialiased subpixel-antialiased| italic not-italic|written |normal-nums |ordinal |slashed-zero | lining-nums oldstyle-nums| proportional-nums tabular-nums| diagonal-fractions stacked-fractions| no-underline overline| capitalize lowercase normal-case uppercase|truncate |whitespace- break-spaces normal nowrap pre pre-line pre-wrap|break- all keep normal words|wrap- anywhere break-word normal|hyphens- auto manual none|tint  -strong|mix-blend- color color-burn color-dodge darken difference exclusion hard-light hue lighten luminosity multiply normal overlay plus-darker plus-lighter saturation screen soft-light|table- auto fixed|caption- bottom top|pop |backface- hidden visible|appearance- auto none|scheme- dark light light-dark normal only-dark only-light|field-sizing- content fixed|pointer-events- auto none|resize  -none -x -y|no-scrollbar |snap- align-none center end start|snap- always normal|snap- both none x y|snap- mandatory proximity|touch- auto manipulation none|touch-pan- left right x|touch-pan- down up y|touch-pinch-zoom |select- all auto none text|forced-color-adjust- auto none| normal size| baseline bottom middle sub super text-bottom text-top top| bounce none ping pulse spin| auto square video| auto fr max min|none | auto full px| fixed local scroll|clip- border content padding text|origin- border content padding| bottom bottom-left bottom-right center left left-bottom left-top right right-bottom right-top top top-left top-right| no-repeat repeat repeat-round repeat-space repeat-x repeat-y| auto contain cover|blend- color color-burn color-dodge darken difference exclusion hard-light hue lighten luminosity multiply normal overlay saturation screen soft-light|to- b bl br l r t tl tr| dashed dotted double hidden none solid| collapse separate|px |auto |full | around baseline between center center-safe end end-safe evenly normal start stretch| alias all-scroll auto cell col-resize context-menu copy crosshair default e-resize ew-resize grab grabbing help move n-resize ne-resize nesw-resize no-drop none not-allowed ns-resize nw-resize nwse-resize pointer progress row-resize s-resize se-resize sw-resize text vertical-text w-resize wait zoom-in zoom-out| dashed dotted double solid wavy| auto from-font|reverse |initial | in in-out initial linear out| col col-reverse row row-reverse| nowrap wrap wrap-reverse| auto initial none| black bold extrabold extralight light medium normal semibold thin| condensed expanded extra-condensed extra-expanded normal semi-condensed semi-expanded ultra-condensed ultra-expanded|flow- col col-dense dense row row-dense| none subgrid| auto dvh dvw fit full lh lvh lvw max min px screen svh svw| loose none normal px relaxed snug tight|through |item | inside outside| decimal disc none| auto px| clip-border clip-content clip-fill clip-padding clip-stroke clip-view no-clip| add exclude intersect subtract| alpha luminance match| auto dvh dvw fit full lh lvh lvw max min none px screen svh svw| auto dvh dvw fit full lh lvh lvw max min none prose px svh svw| contain cover fill none scale-down| first last none| distant dramatic midrange near none normal|inset | full none sheet|3d | auto smooth| dialog none page small tool| auto dvh dvw fit full lh lvh lvw max min px svh svw|base | center end justify left right start| clip ellipsis| balance nowrap pretty wrap| normal tight tighter wide wider widest| cpu gpu none| 3d flat| all colors none opacity shadow transform| discrete normal| full px| auto contents scroll transform'
    .split('|')
    .map((set) => {
      const [prefix, ...tails] = set.split(' ')
      return tails.map((tail) => prefix + tail)
    })
/**
 * Read together with groups and setIds, position by position: each position links one set of
 * literals to an anchor and a group. The same set can serve several positions, which is why sets
 * are referred to by number.
 */
const anchors = zigzag(
  '00000000000000000000000000000000000000000000000000000000000000000262242:6@200000006840B428:4422404604422242622002664264246262242228242200224000000:24222422222224062242222222222226264222422222222222222442804222422222222222222222222264>0204240002444020204224422',
)
const groups = zigzag(
  'Ǽ2222222222222222222222222222ƟƢ222222222222ȣȦ22 2222222222222222ɳ4222226>6Ɏ22ɕɘɕɘɕ4ɔ2ȳ22>621422ȖȑȔȑȔ22ȋ42222Ȃ2ȁ26622ǲǭ244222[b24242Ÿŵļ¾Ǉ2263ǄǁǄ22ǃ22222222222222ƪƥ2ƦƝ2222222222222ƆŻ22222222222222222222144Őō22Ōŉ22222222222222222222246:ĎċĎǯĖ2Ċć822þûþ2ý2222622',
)
const setIds = zigzag(
  '02222222222222222222222222222222222222222222222222222222222222222222220202142222222AD2200EH0210IN222?B0UX2W10\\2222K00N202QE0000120jilmp22svu:22j2222900080700000kx2y:40000n{>00000E00000000000000000o021I00u000000000000000000000x2y>=>S122222222£¦000Pn',
)
/**
 * This array, litGroup and litPool have one entry for each literal at each anchor and must grow
 * together, as the same index is used across all three.
 */
const litAnchor: number[] = []
const litGroup: number[] = []
const litPool: number[] = []
/**
 * Two numbers for each distinct tail: its start in poolText at 2 × reference and its length right
 * after.
 */
const poolOffsets: number[] = []
/**
 * Gives each distinct tail one number, so that a text used under many anchors is stored once. The
 * tails auto, none, auto get 0, 1, 0, with poolText 'autonone' and offsets 0, 4, 4, 4.
 */
const references = new Map<string, number>()
let poolText = ''
anchors.forEach((anchor, index) => {
  for (const tail of sets[setIds[index]!]!) {
    let reference = references.get(tail)
    // Compares with undefined because 0 is a valid number: a plain truth test would add the first
    // tail again each time it occurs.
    if (reference === undefined) {
      // The size is read before the entry is added, so numbers start at 0 and match the order of
      // the pairs in poolOffsets.
      references.set(tail, (reference = references.size))
      // Has to come before the text is appended, as the current length of poolText is where this
      // tail will start.
      poolOffsets.push(poolText.length, tail.length)
      poolText += tail
    }
    // Runs for repeated tails as well: the text is shared, but each use keeps its own anchor and
    // group.
    litAnchor.push(anchor)
    litGroup.push(groups[index]!)
    litPool.push(reference)
  }
})

/**
 * The decoding happens once, when the module loads, and index.ts hands the result to classMerger.
 * Which decoder a field uses is part of its format: sums for bounds, zigzag for values stored as
 * differences, plain for direct numbers. In nodeGroup the extra 1 turns '0' into -1, so that group
 * 0 stays usable. The modifiers and the prefix repeat those in kitConfig, with the modifiers
 * joined by spaces.
 */
export default {
  GROUP_COUNT: 324,
  edgeStart,
  labelStart: sums(
    ':11111111211111119311546544411319731869:671397415686444111111111116111415121431343415:78311132233313187211117221449434111411111511522266111311111122184117111156163471111111111971132745111111111111111111111313471413351341111111111111111111111111114411111134312715245411117:',
  ),
  labelText:
    '@containerabcdefghinlmoprstunderlineviawzccentlignnimatespectuto-colsrowsaglurorightnessckdrop-sisbcontrastfiltergrayscalehue-rotateinvertopacityslurrightnessaturateepia-coniclinearpositionradialsizerderttom-belrstxyespacing-xyaretoursorlnt-umnsendspantartentrasteividerop-shadowurationcorationlay-xyasendillexontromlter-featuresstretchapr-xyayscaleidow-colsrowsue-rotatedentsetvert-beringsxyeshadoweiadingftnest-clamp-imageabein-lrstxyskx--positionsizehw-screeneshwbjectpacityrutlinederigin-offsetbelrstxyesrspective-originioghtng-offsettateundedw-xyz-belrstlreseslr-endspantartaturatecepiahizekewpace-taleroll-xyz-mpbelrstxyesbelrstxyesadowrink-xyzxyartrokeextora-shadowpckingnsformitionlate-xyz-offsetill-change',
  edgeTarget,
  nodeGroup: plain(
    '02000000000000900<=0?000B000000F0H0I0KMOQSUW0000\\^`0000000000000000000000pqr0000000xĝ00000000000ĝ00000000000000000000000000000000000000000000000000000°00000000000000000Á0000000É0ÊËÌÍÎÏÐÑÒÓÔÕÖ×00000000000000000000000000000000000000ö0÷ù00000000000000ą00000ċČ00000ĺ00000',
    1,
  ),
  nodeVlist,
  vlistPat: sums('1233335936344364512536515476'),
  vlistOps: plain(
    '93203243283253248325D>E?F@0326325B:032325432558325B:8GA0325423H<C=12727:03253;D>E?328432585:03257325B:;0328B:032',
  ),
  vlistRef: plain(
    '0121131145515555556758111499999999:::999;52888<151952==>51;21?@ABC:::5885;5:;;;9;>;;5:;D11:E11;FG::::;F::::::158195:::::11::::::;9H55554444444444444448885IIII::::::::::::::::::::::5>5;5555::JK>C;111;;;;5CF18',
  ),
  vlistGroup: zigzag(
    '020200202020020202002002002020020020020020020020000202020200100000304010600200200200200200200200200200200200200200200200200200200200200200200200200200200020020020020020020002020020200200200200200200200200200202000200202000202002202020020020020020020020020020002002002000200020002002002000200200200020002002002000200202020020202030204000200000200200200200200020000200200200200200200202002002020020020020020020020020020202002002002002002002000200200202002002002002002002002002002002002002002002002002002002002002002002002002000200020002000200200200200200200200200200200200200200200200200200200200200200200200200200200200020020020020020020020002002002002002002020020002020202000200020002000200202002000020200',
  ),
  litAnchor: Int32Array.from(litAnchor),
  litGroup: Int32Array.from(litGroup),
  litPool: Int32Array.from(litPool),
  poolOffsets: Int32Array.from(poolOffsets),
  poolText,
  adjGid: zigzag('0`2N:222`>D@286P2@F2D266226>8B22B2:VZ6N22222\\222t'),
  adjStart: sums('1::2222232:222:22:22>2222223:22:22232251111131114'),
  adjTgt: zigzag(
    '24A;33N=C@H4A;33N=C@<2?414<QTQA¶Ėğ2P2=18aŖÁëĖŽƦ:ğ25911@3=<216Al25911@3=<216Al9@7=<8192>2E121@9@EHE@9>2<22D25511<398216=V25511<398216=ŉľ2úÑ242L222290000h22500³222',
  ),
  patGid: plain('Ă'),
  patTgt: plain(''),
  orderSensitiveModifiers:
    '* ** after backdrop before details-content file first-letter first-line marker placeholder selection',
  prefix: 'tw',
}
