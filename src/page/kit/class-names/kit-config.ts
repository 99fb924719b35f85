/*
 * Sorts utility class names into groups, so that a merge can tell which classes set the same
 * thing. Lists of accepted tails come first, the group tables are built from them, and kitConfig
 * gathers those tables with the theme scales and the conflicts. A list reaches a theme scale
 * through fromTheme, by a key that has to stand in theme. The conflict table refers to groups by
 * their keys, so a group renamed in one table has to be renamed there as well. The merger in
 * index.ts is built from the generated tables, so an edit here has no effect at run time until
 * they are written again.
 */
import { type ClassDefinition, type CnConfig, fromTheme } from './config'
import { validators as is } from './validators'

/**
 * A mixed list: a string is a literal tail, a function checks the tail, an object adds one more
 * step to the prefix, and fromTheme points to a scale. Directly under a group key, a string is a
 * whole class instead, such as 'truncate'. The class examples in these comments leave out the
 * prefix.
 */
type Definitions = ClassDefinition[]

/**
 * Spread into many of the lists below, so a check added here reaches all of those at once. Lists
 * whose prefix is shared with a colour group leave it out and use narrower checks.
 */
const free: Definitions = [is.isArbitraryVariable, is.isArbitraryValue]
const numbers: Definitions = [is.isNumber, ...free]
/**
 * The named steps come from theme.spacing, which holds 'px' and the number check. Padding, gaps,
 * sizes, insets and translations build on this list, so a new spacing name belongs in the theme
 * and not here.
 */
const space: Definitions = [...free, fromTheme('spacing')]
/**
 * Only margins use this one; padding takes the plain space list, because CSS has no automatic
 * padding.
 */
const spaceOrAuto: Definitions = ['auto', ...space]
/**
 * Shared by the whole inset family, from inset itself to top and left, so these groups accept the
 * same tails and differ only in which sides they set.
 */
const inset: Definitions = [is.isFraction, 'full', 'auto', ...space]
const screens = ['dvw', 'dvh', 'lvw', 'lvh', 'svw', 'svh']
/**
 * Used for width and height alike, so w also accepts the height units such as 'dvh'. 'screen' is
 * left out on purpose of sharing: the w and h groups add it themselves, while the size group does
 * without it.
 */
const size: Definitions = [is.isFraction, 'auto', 'full', ...screens, 'min', 'max', 'fit', 'lh', ...space]
/**
 * The size list with 'none' put in front, for the min and max groups; 'auto' comes along with it
 * from size.
 */
const limit: Definitions = ['none', ...size]
/**
 * One reference to theme.container, shared by columns, basis and the width groups. It has nothing
 * to do with the literal class 'container', which is a group of its own in layout.
 */
const container = fromTheme('container')
/**
 * Colour names aren't listed: theme.color holds just is.isAny. A prefix that carries colours as
 * well as something else, such as text or border, therefore has to name its other tails in the
 * other groups.
 */
const color: Definitions = [fromTheme('color'), ...free]
/**
 * Positions share the prefixes from, via and to with colours, and color already includes the
 * general arbitrary checks. This list is therefore held to percentages and arbitrary lengths:
 * from-10% is a position, from-red-500 a colour.
 */
const colorStop: Definitions = [is.isPercent, is.isArbitraryLength]
const radius: Definitions = ['', 'none', 'full', fromTheme('radius'), ...free]
/**
 * Uses the length checks in place of free, because border, divide, outline and ring also take
 * colours, and color includes free. With free here, an arbitrary colour would fit the width group
 * as well, and could push out a width.
 */
const lineWidth: Definitions = ['', is.isNumber, is.isArbitraryVariableLength, is.isArbitraryLength]
/**
 * Holds the styles common to text decoration, borders, dividers and outlines. Each group adds its
 * own extras: 'wavy' for decoration, 'hidden' and 'none' for the rest.
 */
const lineStyle: Definitions = ['solid', 'dashed', 'dotted', 'double']
const overflow: Definitions = ['auto', 'hidden', 'clip', 'visible', 'scroll']
const overscroll: Definitions = ['auto', 'contain', 'none']
/**
 * 'normal' is missing because place-content doesn't list it; justify-content and align-content add
 * it where they use this list.
 */
const contentAlign: Definitions = [
  ...['start', 'end', 'center', 'between', 'around', 'evenly', 'stretch', 'baseline', 'center-safe', 'end-safe'],
]
/**
 * 'baseline' is left to the groups that take it: align-items, align-self and place-items. Adding
 * it here would also let it into justify-items, justify-self and place-self.
 */
const itemAlign: Definitions = ['start', 'end', 'center', 'stretch', 'center-safe', 'end-safe']
const trackLine: Definitions = [is.isInteger, 'auto', ...free]
const gridTracks: Definitions = [is.isInteger, 'none', 'subgrid', ...free]
const autoTracks: Definitions = ['auto', 'min', 'max', 'fr', ...free]
/**
 * The nested object adds a step to the prefix: col-span-2 goes through col, then span, then the
 * integer check, while col-2 meets the integer check directly under col. Both land in the same
 * group, so one replaces the other.
 */
const span: Definitions = ['auto', { span: ['full', is.isInteger, ...free] }, is.isInteger, ...free]
const corners = ['center', 'top', 'bottom', 'left', 'right']
/**
 * Each pair is listed in both orders, 'top-left' as well as 'left-top', because tails are compared
 * as written. With the five single words that makes thirteen. Objects, backgrounds, masks and both
 * origin groups share the list.
 */
const position: Definitions = [
  ...corners,
  ...['top-left', 'top-right', 'bottom-left', 'bottom-right', 'left-top', 'left-bottom', 'right-top', 'right-bottom'],
]
/**
 * For break-after and break-before only. break-inside keeps a list of its own, since it takes
 * 'avoid-column' and none of the values that force a break.
 */
const breaks: Definitions = ['auto', 'avoid', 'all', 'avoid-page', 'page', 'left', 'right', 'column']
/**
 * Common to mix-blend and bg-blend; mix-blend adds 'plus-darker' and 'plus-lighter' on top.
 */
const blends: Definitions = [
  ...['normal', 'multiply', 'screen', 'overlay', 'darken', 'lighten', 'color-dodge', 'color-burn', 'hard-light'],
  ...['soft-light', 'difference', 'exclusion', 'hue', 'saturation', 'color', 'luminosity'],
]
const angle: Definitions = [is.isNumber, ...free]
/**
 * Applies to the plain scale group and to its three axes. The class scale-3d isn't covered by this
 * list but has a group of its own, so it can stand next to a scale value.
 */
const scale: Definitions = ['none', is.isNumber, is.isPercent, ...free]
const translate: Definitions = [is.isFraction, 'full', ...space]
const skew: Definitions = [is.isNumber, ...free]
/**
 * For utilities that also work without a tail, such as grow and grayscale: the first entry stands
 * for the bare class, so that grow and grow-0 fall into one group.
 */
const amount: Definitions = ['', is.isNumber, ...free]
const blur: Definitions = ['', 'none', fromTheme('blur'), ...free]
/**
 * Takes the key of a theme scale and builds the list for one kind of shadow; shadow('drop-shadow')
 * reads theme['drop-shadow']. Arbitrary values go through the shadow checks and not through free,
 * because each of these prefixes also has a colour group, and color accepts what free accepts.
 * That keeps a shadow's shape and its colour apart, so that setting one leaves the other in place.
 */
const shadow = (scaleName: string): Definitions => [
  '',
  'none',
  fromTheme(scaleName),
  is.isArbitraryVariableShadow,
  is.isArbitraryShadow,
]
/**
 * The prefixes bg and mask each carry position, size, image and more, so a bare arbitrary value
 * counts as a position only if it passes a position check. The nested form names its kind: in
 * bg-position-[…] the step 'position' settles it, and free is enough for the rest.
 */
const imagePosition: Definitions = [
  ...position,
  is.isArbitraryVariablePosition,
  is.isArbitraryPosition,
  { position: free },
]
/**
 * Built like imagePosition, with the size checks for bare arbitrary values and a 'size' step for
 * the explicit form. The two lists have no literal in common, which lets bg-center and bg-cover
 * stand together.
 */
const imageSize: Definitions = [
  'auto',
  'cover',
  'contain',
  is.isArbitraryVariableSize,
  is.isArbitrarySize,
  { size: free },
]
/**
 * Accepts a direction or an angle: bg-linear-to-tr goes through linear, to and 'tr', while
 * bg-linear-45 meets the integer check directly.
 */
const gradientLine: Definitions = [{ to: ['t', 'tr', 'r', 'br', 'b', 'bl', 'l', 'tl'] }, is.isInteger, ...free]

/**
 * The scales that fromTheme asks for by key. The kit's own names stand here next to the usual
 * ones, such as 'sheet' for radius and 'dialog' for shadow. A new shadow name has to be added
 * here: without it, the only group left to claim the class is the colour group of the same prefix,
 * and the class would no longer replace another shadow.
 */
const theme: CnConfig['theme'] = {
  spacing: ['px', is.isNumber],
  color: [is.isAny],
  container: [is.isTshirtSize],
  breakpoint: [is.isTshirtSize],
  font: [is.isAnyNonArbitrary],
  'font-weight': ['thin', 'extralight', 'light', 'normal', 'medium', 'semibold', 'bold', 'extrabold', 'black'],
  text: ['base', is.isTshirtSize],
  tracking: ['tighter', 'tight', 'normal', 'wide', 'wider', 'widest'],
  leading: ['none', 'tight', 'snug', 'normal', 'relaxed', 'loose'],
  radius: [is.isTshirtSize, 'sheet'],
  shadow: [is.isTshirtSize, 'page', 'small', 'tool', 'dialog'],
  'inset-shadow': [is.isTshirtSize],
  'text-shadow': [is.isTshirtSize],
  'drop-shadow': [is.isTshirtSize],
  blur: [is.isTshirtSize],
  perspective: ['dramatic', 'near', 'normal', 'midrange', 'distant', 'none'],
  aspect: ['video'],
  ease: ['in', 'out', 'in-out'],
  animate: ['spin', 'ping', 'pulse', 'bounce'],
}

/** One definition for each side: 'p' makes 'p', 'px', 'pt' … */
const sides = (prefix: string, definitions: Definitions, names: readonly string[]): Record<string, Definitions> =>
  Object.fromEntries(names.map((side) => [`${prefix}${side}`, [{ [`${prefix}${side}`]: definitions }]]))

/**
 * The first entry adds nothing to the prefix and stands for all sides at once. It has to stay
 * first: the border groups and both conflict builders drop it with slice(1) and would otherwise
 * skip a real side.
 */
const boxSides = ['', 'x', 'y', 's', 'e', 'bs', 'be', 't', 'r', 'b', 'l']

/**
 * Each key names a group, and classes of one group replace each other. Two groups may share a
 * prefix: object-cover is a fit and object-top a position, so both can stay. The reverse also
 * occurs: start-2 and inset-s-2 have different prefixes but one group, because they set the same
 * side.
 */
const layout: CnConfig['classGroups'] = {
  aspect: [{ aspect: ['auto', 'square', is.isFraction, ...free, fromTheme('aspect')] }],
  container: ['container'],
  'container-type': [{ '@container': ['', 'normal', 'size', ...free] }],
  'container-named': [is.isNamedContainerQuery],
  columns: [{ columns: [is.isNumber, container, ...free, 'auto'] }],
  'break-after': [{ 'break-after': breaks }],
  'break-before': [{ 'break-before': breaks }],
  'break-inside': [{ 'break-inside': ['auto', 'avoid', 'avoid-page', 'avoid-column'] }],
  'box-decoration': [{ 'box-decoration': ['slice', 'clone'] }],
  box: [{ box: ['border', 'content'] }],
  display: [
    ...['block', 'inline-block', 'inline', 'flex', 'inline-flex', 'grid', 'inline-grid', 'contents', 'hidden'],
    ...['table', 'inline-table', 'table-caption', 'table-cell', 'table-column', 'table-column-group', 'flow-root'],
    ...['table-footer-group', 'table-header-group', 'table-row-group', 'table-row', 'list-item'],
  ],
  'screen-reader': ['sr-only', 'not-sr-only'],
  float: [{ float: ['right', 'left', 'none', 'start', 'end'] }],
  clear: [{ clear: ['left', 'right', 'both', 'none', 'start', 'end'] }],
  isolation: ['isolate', 'isolation-auto'],
  'object-fit': [{ object: ['contain', 'cover', 'fill', 'none', 'scale-down'] }],
  'object-position': [{ object: [...position, ...free] }],
  overflow: [{ overflow }],
  'overflow-x': [{ 'overflow-x': overflow }],
  'overflow-y': [{ 'overflow-y': overflow }],
  overscroll: [{ overscroll }],
  'overscroll-x': [{ 'overscroll-x': overscroll }],
  'overscroll-y': [{ 'overscroll-y': overscroll }],
  position: ['static', 'fixed', 'absolute', 'relative', 'sticky'],
  inset: [{ inset }],
  'inset-x': [{ 'inset-x': inset }],
  'inset-y': [{ 'inset-y': inset }],
  start: [{ start: inset, 'inset-s': inset }],
  end: [{ end: inset, 'inset-e': inset }],
  'inset-bs': [{ 'inset-bs': inset }],
  'inset-be': [{ 'inset-be': inset }],
  top: [{ top: inset }],
  right: [{ right: inset }],
  bottom: [{ bottom: inset }],
  left: [{ left: inset }],
  visibility: ['visible', 'invisible', 'collapse'],
  z: [{ z: [is.isInteger, 'auto', ...free] }],
}

/**
 * The prefix flex is split over three groups, so flex-col, flex-wrap and flex-1 can stand
 * together, and the bare class flex belongs to display in layout. Tails must stay distinct between
 * the three: a word listed in two of them would have no clear group.
 */
const flexAndGrid: CnConfig['classGroups'] = {
  basis: [{ basis: [is.isFraction, 'full', 'auto', container, ...space] }],
  'flex-direction': [{ flex: ['row', 'row-reverse', 'col', 'col-reverse'] }],
  'flex-wrap': [{ flex: ['nowrap', 'wrap', 'wrap-reverse'] }],
  flex: [
    { flex: [is.isNumber, is.isFraction, 'auto', 'initial', 'none', is.isArbitraryValue, is.isArbitraryVariable] },
  ],
  grow: [{ grow: amount }],
  shrink: [{ shrink: amount }],
  order: [{ order: [is.isInteger, 'first', 'last', 'none', ...free] }],
  'grid-cols': [{ 'grid-cols': gridTracks }],
  'col-start-end': [{ col: span }],
  'col-start': [{ 'col-start': trackLine }],
  'col-end': [{ 'col-end': trackLine }],
  'grid-rows': [{ 'grid-rows': gridTracks }],
  'row-start-end': [{ row: span }],
  'row-start': [{ 'row-start': trackLine }],
  'row-end': [{ 'row-end': trackLine }],
  'grid-flow': [{ 'grid-flow': ['row', 'col', 'dense', 'row-dense', 'col-dense'] }],
  'auto-cols': [{ 'auto-cols': autoTracks }],
  'auto-rows': [{ 'auto-rows': autoTracks }],
  gap: [{ gap: space }],
  'gap-x': [{ 'gap-x': space }],
  'gap-y': [{ 'gap-y': space }],
  'justify-content': [{ justify: [...contentAlign, 'normal'] }],
  'justify-items': [{ 'justify-items': [...itemAlign, 'normal'] }],
  'justify-self': [{ 'justify-self': ['auto', ...itemAlign] }],
  'align-content': [{ content: ['normal', ...contentAlign] }],
  'align-items': [{ items: [...itemAlign, 'baseline', 'baseline-last'] }],
  'align-self': [{ self: ['auto', ...itemAlign, 'baseline', 'baseline-last'] }],
  'place-content': [{ 'place-content': contentAlign }],
  'place-items': [{ 'place-items': [...itemAlign, 'baseline'] }],
  'place-self': [{ 'place-self': ['auto', ...itemAlign] }],
}

/**
 * The groups made by sides have keys such as 'px' and 'mt', which boxConflicts builds again from
 * the same prefix and side. The two reverse classes have groups of their own, so they survive next
 * to a spacing value. max-w lists 'screen' twice, once as a tail and once as a step, to accept
 * max-w-screen as well as max-w-screen-md.
 */
const spacingAndSize: CnConfig['classGroups'] = {
  ...sides('p', space, boxSides),
  ...sides('m', spaceOrAuto, boxSides),
  'space-x': [{ 'space-x': space }],
  'space-x-reverse': ['space-x-reverse'],
  'space-y': [{ 'space-y': space }],
  'space-y-reverse': ['space-y-reverse'],
  size: [{ size }],
  w: [{ w: [container, 'screen', ...size] }],
  'min-w': [{ 'min-w': [container, 'screen', ...limit] }],
  'max-w': [{ 'max-w': [container, 'screen', 'prose', { screen: [fromTheme('breakpoint')] }, ...limit] }],
  h: [{ h: ['screen', ...size] }],
  'min-h': [{ 'min-h': ['screen', ...limit] }],
  'max-h': [{ 'max-h': ['screen', ...limit] }],
}

/**
 * The prefix text is divided between size, alignment, colour and wrapping, and font between weight
 * and family. Size and weight therefore use the length and weight checks, not free. The class
 * 'written' has no font prefix but sits in the family group, so it and a font-… class replace each
 * other.
 */
const type: CnConfig['classGroups'] = {
  'font-size': [{ text: [fromTheme('text'), is.isArbitraryVariableLength, is.isArbitraryLength] }],
  'font-smoothing': ['antialiased', 'subpixel-antialiased'],
  'font-style': ['italic', 'not-italic'],
  'font-weight': [{ font: [fromTheme('font-weight'), is.isArbitraryVariableWeight, is.isArbitraryWeight] }],
  'font-stretch': [
    {
      'font-stretch': [
        ...['ultra-condensed', 'extra-condensed', 'condensed', 'semi-condensed', 'normal', 'semi-expanded', 'expanded'],
        ...['extra-expanded', 'ultra-expanded', is.isPercent, is.isArbitraryValue],
      ],
    },
  ],
  'font-family': [{ font: [is.isArbitraryVariableFamilyName, is.isArbitraryFamilyName, fromTheme('font')] }, 'written'],
  'font-features': [{ 'font-features': [is.isArbitraryValue] }],
  'fvn-normal': ['normal-nums'],
  'fvn-ordinal': ['ordinal'],
  'fvn-slashed-zero': ['slashed-zero'],
  'fvn-figure': ['lining-nums', 'oldstyle-nums'],
  'fvn-spacing': ['proportional-nums', 'tabular-nums'],
  'fvn-fraction': ['diagonal-fractions', 'stacked-fractions'],
  tracking: [{ tracking: [fromTheme('tracking'), ...free] }],
  'line-clamp': [{ 'line-clamp': [is.isNumber, 'none', is.isArbitraryVariable, is.isArbitraryNumber] }],
  leading: [{ leading: [fromTheme('leading'), ...space] }],
  'list-image': [{ 'list-image': ['none', ...free] }],
  'list-style-position': [{ list: ['inside', 'outside'] }],
  'list-style-type': [{ list: ['disc', 'decimal', 'none', ...free] }],
  'text-alignment': [{ text: ['left', 'center', 'right', 'justify', 'start', 'end'] }],
  'text-color': [{ text: color }],
  'text-decoration': ['underline', 'overline', 'line-through', 'no-underline'],
  'text-decoration-style': [{ decoration: [...lineStyle, 'wavy'] }],
  'text-decoration-thickness': [
    { decoration: [is.isNumber, 'from-font', 'auto', is.isArbitraryVariableLength, is.isArbitraryLength] },
  ],
  'text-decoration-color': [{ decoration: color }],
  'underline-offset': [{ 'underline-offset': [is.isNumber, 'auto', ...free] }],
  'text-transform': ['uppercase', 'lowercase', 'capitalize', 'normal-case'],
  'text-overflow': ['truncate', 'text-ellipsis', 'text-clip'],
  'text-wrap': [{ text: ['wrap', 'nowrap', 'balance', 'pretty'] }],
  indent: [{ indent: space }],
  'vertical-align': [
    { align: ['baseline', 'top', 'middle', 'bottom', 'text-top', 'text-bottom', 'sub', 'super', ...free] },
  ],
  whitespace: [{ whitespace: ['normal', 'nowrap', 'pre', 'pre-line', 'pre-wrap', 'break-spaces'] }],
  break: [{ break: ['normal', 'words', 'all', 'keep'] }],
  wrap: [{ wrap: ['break-word', 'anywhere', 'normal'] }],
  hyphens: [{ hyphens: ['none', 'manual', 'auto'] }],
  content: [{ content: ['none', ...free] }],
}

/**
 * Makes two groups for one end of a gradient, both under the same prefix. For 'via' these are
 * gradient-via-pos and gradient-via, so via-30% and via-blue-500 can be set together, while a
 * second colour replaces only the first.
 */
const gradientEnds = (end: string) => ({
  [`gradient-${end}-pos`]: [{ [end]: colorStop }],
  [`gradient-${end}`]: [{ [end]: color }],
})

/**
 * The prefixes bg and mask are shared by many groups here, which are told apart by their literals
 * and by typed checks. 'tint' counts as a background image, so it replaces a gradient and is
 * replaced by one. The groups for corners and border sides are generated, and their keys have to
 * match those written out or built for the conflict table.
 */
const surfaces: CnConfig['classGroups'] = {
  'bg-attachment': [{ bg: ['fixed', 'local', 'scroll'] }],
  'bg-clip': [{ 'bg-clip': ['border', 'padding', 'content', 'text'] }],
  'bg-origin': [{ 'bg-origin': ['border', 'padding', 'content'] }],
  'bg-position': [{ bg: imagePosition }],
  'bg-repeat': [{ bg: ['no-repeat', 'repeat', { repeat: ['x', 'y', 'space', 'round'] }] }],
  'bg-size': [{ bg: imageSize }],
  'bg-image': [
    {
      bg: [
        'none',
        { linear: gradientLine, radial: ['', ...free], conic: angle },
        is.isArbitraryVariableImage,
        is.isArbitraryImage,
      ],
    },
    { tint: ['', 'strong'] },
  ],
  'bg-color': [{ bg: color }],
  ...gradientEnds('from'),
  ...gradientEnds('via'),
  ...gradientEnds('to'),
  ...Object.fromEntries(
    ['', 's', 'e', 't', 'r', 'b', 'l', 'ss', 'se', 'ee', 'es', 'tl', 'tr', 'br', 'bl'].map((corner) => {
      // Serves as group key and as class prefix: 'tl' gives rounded-tl for both. The conflict
      // table spells the corner groups the same way.
      const name = corner ? `rounded-${corner}` : 'rounded'
      return [name, [{ [name]: radius }]]
    }),
  ),
  ...Object.fromEntries(
    ['', ...boxSides.slice(1)].flatMap((side) => {
      // The class prefix, used by two groups. For side 't' it is border-t, under which border-t-2
      // is a width and border-t-red-500 a colour.
      const name = side ? `border-${side}` : 'border'
      // The ending of the group keys, kept apart from the class prefix because width and colour
      // need different keys. Side 't' gives border-w-t and border-color-t, the same form that
      // borderConflicts produces.
      const group = side ? `-${side}` : ''
      return [
        [`border-w${group}`, [{ [name]: lineWidth }]],
        [`border-color${group}`, [{ [name]: color }]],
      ]
    }),
  ),
  'divide-x': [{ 'divide-x': lineWidth }],
  'divide-x-reverse': ['divide-x-reverse'],
  'divide-y': [{ 'divide-y': lineWidth }],
  'divide-y-reverse': ['divide-y-reverse'],
  'border-style': [{ border: [...lineStyle, 'hidden', 'none'] }],
  'divide-style': [{ divide: [...lineStyle, 'hidden', 'none'] }],
  'divide-color': [{ divide: color }],
  'outline-style': [{ outline: [...lineStyle, 'none', 'hidden'] }],
  'outline-offset': [{ 'outline-offset': numbers }],
  'outline-w': [{ outline: lineWidth }],
  'outline-color': [{ outline: color }],
  shadow: [{ shadow: shadow('shadow') }],
  'shadow-color': [{ shadow: color }],
  'inset-shadow': [{ 'inset-shadow': shadow('inset-shadow') }],
  'inset-shadow-color': [{ 'inset-shadow': color }],
  'ring-w': [{ ring: lineWidth }],
  'ring-w-inset': ['ring-inset'],
  'ring-color': [{ ring: color }],
  'ring-offset-w': [{ 'ring-offset': [is.isNumber, is.isArbitraryLength] }],
  'ring-offset-color': [{ 'ring-offset': color }],
  'inset-ring-w': [{ 'inset-ring': lineWidth }],
  'inset-ring-color': [{ 'inset-ring': color }],
  'text-shadow': [{ 'text-shadow': shadow('text-shadow') }],
  'text-shadow-color': [{ 'text-shadow': color }],
  opacity: [{ opacity: numbers }],
  'mix-blend': [{ 'mix-blend': [...blends, 'plus-darker', 'plus-lighter'] }],
  'bg-blend': [{ 'bg-blend': blends }],
  'mask-clip': [{ 'mask-clip': ['border', 'padding', 'content', 'fill', 'stroke', 'view'] }, 'mask-no-clip'],
  'mask-composite': [{ mask: ['add', 'subtract', 'intersect', 'exclude'] }],
  'mask-mode': [{ mask: ['alpha', 'luminance', 'match'] }],
  'mask-position': [{ mask: imagePosition }],
  'mask-repeat': [{ mask: ['no-repeat', 'repeat', { repeat: ['x', 'y', 'space', 'round'] }] }],
  'mask-size': [{ mask: imageSize }],
  'mask-image': [{ mask: ['none', ...free] }],
}

/**
 * Called twice, so filters on an element and on its backdrop get the same tails but separate
 * groups: blur-sm and backdrop-blur-sm don't replace each other. Filters that exist in only one of
 * the two forms, such as drop-shadow and backdrop-opacity, are written out in effects.
 */
const filterKinds = (prefix: '' | 'backdrop-'): CnConfig['classGroups'] => ({
  [`${prefix}filter`]: [{ [`${prefix}filter`]: ['', 'none', ...free] }],
  [`${prefix}blur`]: [{ [`${prefix}blur`]: blur }],
  [`${prefix}brightness`]: [{ [`${prefix}brightness`]: numbers }],
  [`${prefix}contrast`]: [{ [`${prefix}contrast`]: numbers }],
  [`${prefix}grayscale`]: [{ [`${prefix}grayscale`]: amount }],
  [`${prefix}hue-rotate`]: [{ [`${prefix}hue-rotate`]: numbers }],
  [`${prefix}invert`]: [{ [`${prefix}invert`]: amount }],
  [`${prefix}saturate`]: [{ [`${prefix}saturate`]: numbers }],
  [`${prefix}sepia`]: [{ [`${prefix}sepia`]: amount }],
})

/**
 * Makes a group for the plain name and one for each axis: 'skew' gives skew, skew-x, skew-y and
 * skew-z. The groups are independent by themselves; that a plain scale also covers its axes is
 * said in the conflict table.
 */
const axes = (name: string, definitions: Definitions): CnConfig['classGroups'] =>
  Object.fromEntries(['', '-x', '-y', '-z'].map((axis) => [`${name}${axis}`, [{ [`${name}${axis}`]: definitions }]]))

/**
 * Some groups borrow a prefix that is mainly used elsewhere: border-collapse and border-spacing
 * set table properties and stay apart from border widths and colours. The class 'pop' belongs to
 * the transition group, so it replaces transition-colors and the like, while transition-discrete
 * sits in another group and stays.
 */
const effects: CnConfig['classGroups'] = {
  ...filterKinds(''),
  'drop-shadow': [{ 'drop-shadow': shadow('drop-shadow') }],
  'drop-shadow-color': [{ 'drop-shadow': color }],
  ...filterKinds('backdrop-'),
  'backdrop-opacity': [{ 'backdrop-opacity': numbers }],
  'border-collapse': [{ border: ['collapse', 'separate'] }],
  'border-spacing': [{ 'border-spacing': space }],
  'border-spacing-x': [{ 'border-spacing-x': space }],
  'border-spacing-y': [{ 'border-spacing-y': space }],
  'table-layout': [{ table: ['auto', 'fixed'] }],
  caption: [{ caption: ['top', 'bottom'] }],
  transition: [{ transition: ['', 'all', 'colors', 'opacity', 'shadow', 'transform', 'none', ...free] }, 'pop'],
  'transition-behavior': [{ transition: ['normal', 'discrete'] }],
  duration: [{ duration: [is.isNumber, 'initial', ...free] }],
  ease: [{ ease: ['linear', 'initial', fromTheme('ease'), ...free] }],
  delay: [{ delay: numbers }],
  animate: [{ animate: ['none', fromTheme('animate'), ...free] }],
  backface: [{ backface: ['hidden', 'visible'] }],
  perspective: [{ perspective: [fromTheme('perspective'), ...free] }],
  'perspective-origin': [{ 'perspective-origin': [...position, ...free] }],
  ...axes('rotate', ['none', ...angle]),
  ...axes('scale', scale),
  'scale-3d': ['scale-3d'],
  ...axes('skew', skew),
  transform: [{ transform: [...free, '', 'none', 'gpu', 'cpu'] }],
  'transform-origin': [{ origin: [...position, ...free] }],
  'transform-style': [{ transform: ['3d', 'flat'] }],
  ...axes('translate', translate),
  'translate-none': ['translate-none'],
}

/**
 * The prefix snap is split into four groups, since alignment, stop, type and strictness are set
 * separately. touch-pan is split by direction, so a horizontal and a vertical pan can be combined.
 * stroke has a width group with number and length checks and a colour group that takes the general
 * arbitrary values.
 */
const interaction: CnConfig['classGroups'] = {
  accent: [{ accent: color }],
  appearance: [{ appearance: ['none', 'auto'] }],
  'caret-color': [{ caret: color }],
  'color-scheme': [{ scheme: ['normal', 'dark', 'light', 'light-dark', 'only-dark', 'only-light'] }],
  cursor: [
    {
      cursor: [
        ...['auto', 'default', 'pointer', 'wait', 'text', 'move', 'help', 'not-allowed', 'none', 'context-menu'],
        ...['progress', 'cell', 'crosshair', 'vertical-text', 'alias', 'copy', 'no-drop', 'grab', 'grabbing'],
        ...['all-scroll', 'col-resize', 'row-resize', 'n-resize', 'e-resize', 's-resize', 'w-resize', 'ne-resize'],
        ...['nw-resize', 'se-resize', 'sw-resize', 'ew-resize', 'ns-resize', 'nesw-resize', 'nwse-resize'],
        ...['zoom-in', 'zoom-out', ...free],
      ],
    },
  ],
  'field-sizing': [{ 'field-sizing': ['fixed', 'content'] }],
  'pointer-events': [{ 'pointer-events': ['auto', 'none'] }],
  resize: [{ resize: ['none', '', 'y', 'x'] }],
  'scroll-behavior': [{ scroll: ['auto', 'smooth'] }],
  ...sides('scroll-m', space, boxSides),
  ...sides('scroll-p', space, boxSides),
  scrollbar: ['no-scrollbar'],
  'snap-align': [{ snap: ['start', 'end', 'center', 'align-none'] }],
  'snap-stop': [{ snap: ['normal', 'always'] }],
  'snap-type': [{ snap: ['none', 'x', 'y', 'both'] }],
  'snap-strictness': [{ snap: ['mandatory', 'proximity'] }],
  touch: [{ touch: ['auto', 'none', 'manipulation'] }],
  'touch-x': [{ 'touch-pan': ['x', 'left', 'right'] }],
  'touch-y': [{ 'touch-pan': ['y', 'up', 'down'] }],
  'touch-pz': ['touch-pinch-zoom'],
  select: [{ select: ['none', 'text', 'all', 'auto'] }],
  'will-change': [{ 'will-change': ['auto', 'scroll', 'contents', 'transform', ...free] }],
  fill: [{ fill: ['none', ...color] }],
  'stroke-w': [{ stroke: [is.isNumber, is.isArbitraryVariableLength, is.isArbitraryLength, is.isArbitraryNumber] }],
  stroke: [{ stroke: ['none', ...color] }],
  'forced-color-adjust': [{ 'forced-color-adjust': ['auto', 'none'] }],
}

/**
 * For groups made by sides, says which narrower groups a wider one also replaces. It works in one
 * direction: a later p-4 removes px-2, but a later px-2 leaves p-4, as the other sides still need
 * it.
 */
const boxConflicts = (prefix: string): Record<string, readonly string[]> => {
  // Joins prefix and side without a hyphen, as sides does: 'p' and 'l' give 'pl'. For 'scroll-m'
  // the result is 'scroll-ml'.
  const named = (sidesOf: readonly string[]) => sidesOf.map((side) => `${prefix}${side}`)
  // For 'p' the first entry lists the ten groups from px to pl. The axis entries name only
  // physical sides: px covers pr and pl, and the logical ps and pe stay untouched by it.
  return {
    [prefix]: named(boxSides.slice(1)),
    [`${prefix}x`]: named(['r', 'l']),
    [`${prefix}y`]: named(['t', 'b']),
  }
}

/**
 * The counterpart of boxConflicts for keys with a hyphen before the side. It is called once for
 * width and once for colour, so a later border-2 clears the width of single sides and leaves their
 * colours: 'border-w' lists border-w-t but never border-color-t.
 */
const borderConflicts = (name: string): Record<string, readonly string[]> => ({
  [name]: boxSides.slice(1).map((side) => `${name}-${side}`),
  [`${name}-x`]: [`${name}-l`, `${name}-r`],
  [`${name}-y`]: [`${name}-t`, `${name}-b`],
})

/**
 * Groups of number styles that can be combined, such as ordinal with tabular-nums. Each of them
 * conflicts with fvn-normal, and fvn-normal with all of them, but not one with another.
 */
const figures = ['fvn-ordinal', 'fvn-slashed-zero', 'fvn-figure', 'fvn-spacing', 'fvn-fraction']

/**
 * A later class of the group in the key also replaces earlier ones of the groups listed. This
 * holds one way only, so a mutual conflict needs two entries, as for touch and touch-x. Members of
 * one group replace each other without an entry here. line-clamp names display and overflow
 * because the utility sets both properties itself.
 */
const conflicts: CnConfig['conflictingClassGroups'] = {
  'container-named': ['container-type'],
  overflow: ['overflow-x', 'overflow-y'],
  overscroll: ['overscroll-x', 'overscroll-y'],
  inset: ['inset-x', 'inset-y', 'inset-bs', 'inset-be', 'start', 'end', 'top', 'right', 'bottom', 'left'],
  'inset-x': ['right', 'left'],
  'inset-y': ['top', 'bottom'],
  flex: ['basis', 'grow', 'shrink'],
  gap: ['gap-x', 'gap-y'],
  ...boxConflicts('p'),
  ...boxConflicts('m'),
  size: ['w', 'h'],
  'font-size': [],
  'fvn-normal': figures,
  ...Object.fromEntries(figures.map((figure) => [figure, ['fvn-normal']])),
  'line-clamp': ['display', 'overflow'],
  rounded: ['s', 'e', 't', 'r', 'b', 'l', 'ss', 'se', 'ee', 'es', 'tl', 'tr', 'br', 'bl'].map(
    (corner) => `rounded-${corner}`,
  ),
  'rounded-s': ['rounded-ss', 'rounded-es'],
  'rounded-e': ['rounded-se', 'rounded-ee'],
  'rounded-t': ['rounded-tl', 'rounded-tr'],
  'rounded-r': ['rounded-tr', 'rounded-br'],
  'rounded-b': ['rounded-br', 'rounded-bl'],
  'rounded-l': ['rounded-tl', 'rounded-bl'],
  'border-spacing': ['border-spacing-x', 'border-spacing-y'],
  ...borderConflicts('border-w'),
  ...borderConflicts('border-color'),
  scale: ['scale-x', 'scale-y', 'scale-z'],
  translate: ['translate-x', 'translate-y', 'translate-none'],
  'translate-none': ['translate', 'translate-x', 'translate-y', 'translate-z'],
  ...boxConflicts('scroll-m'),
  ...boxConflicts('scroll-p'),
  touch: ['touch-x', 'touch-y', 'touch-pz'],
  'touch-x': ['touch'],
  'touch-y': ['touch'],
  'touch-pz': ['touch'],
}

/** By which the kit merges: only its own classes, those with the prefix. After a change run `write-tables.mjs`. */
export const kitConfig: CnConfig = {
  prefix: 'tw',
  theme,
  classGroups: { ...layout, ...flexAndGrid, ...spacingAndSize, ...type, ...surfaces, ...effects, ...interaction },
  conflictingClassGroups: conflicts,
  conflictingClassGroupModifiers: { 'font-size': ['leading'] },
  orderSensitiveModifiers: [
    ...['*', '**', 'after', 'backdrop', 'before', 'details-content', 'file', 'first-letter', 'first-line'],
    ...['marker', 'placeholder', 'selection'],
  ],
}
