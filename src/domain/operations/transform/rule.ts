import { invertOp } from '../invert'
import type { OpKind, OpOf, ParagraphOp } from '../types'

/** Two operations made on one document, each rewritten to follow the other. */
export type Rewritten = readonly [x: readonly ParagraphOp[], y: readonly ParagraphOp[]]

/**
 * Rewrites a pair of kinds. `xFirst` tells which of the two is the server's or a collaborator's (the first) and which
 * the client's own later one: that one stands in front at equal places and wins equal fields.
 */
export type Rule<X extends OpKind, Y extends OpKind> = (x: OpOf<X>, y: OpOf<Y>, xFirst: boolean) => Rewritten

/** The same for what somebody decides, such as a colour or a place: what takes an edit back doesn't win there. */
export const decidesLast = ([, x]: ParagraphOp, [, y]: ParagraphOp, xFirst: boolean): boolean =>
  x.givesWay === y.givesWay ? !xFirst : y.givesWay === true

export const swap = ([x, y]: Rewritten): Rewritten => [y, x]

/** `x` gives way: it vanishes after `y`, and `y` takes it back before it does its own. */
export const yields = (x: ParagraphOp, y: ParagraphOp): Rewritten => [[], [invertOp(x), y]]

export const firstYields = (x: ParagraphOp, y: ParagraphOp, xFirst: boolean): Rewritten =>
  xFirst ? yields(x, y) : swap(yields(y, x))
