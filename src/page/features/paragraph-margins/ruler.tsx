/*
 * Draws the paper as a strip of three parts, left margin, text and right margin, each as wide as
 * its share of the paper. All measures are in characters and are turned into inches for display
 * alone. The ruler keeps no state: the caller passes the position and the callbacks, and an arrow
 * shows its effect once new values come in. The right margin is never passed but is what the other
 * two leave over.
 */
import type { ReactNode } from 'react'
import { useViewContext } from '#page/core'
import { type IconId, UiKitButton } from '#page/kit'

/**
 * At 10 characters per inch, 85 characters make a sheet 8.5 inches wide.
 */
const paperWidth = 85
const charactersPerInch = 10

/** Both directions in which an edge of the text can go, by a character each; nothing where it can't. */
interface Edge {
  /**
   * Increase means to the right for either edge: on the left edge it narrows the text, on the
   * right edge it widens it.
   */
  increase: (() => void) | false
  decrease: (() => void) | false
}

interface MarginRulerProps {
  /** From the paper's edge to the text, in characters. */
  left: number
  /**
   * Of the text, in characters. Together with `left` it should stay within paperWidth, or the
   * right margin turns negative.
   */
  width: number
  'left-edge': Edge
  'right-edge': Edge
  /**
   * False leaves the button out, unlike an arrow, which stays and is disabled.
   */
  reset: (() => void) | false
}

/**
 * 15 characters give 1.50".
 */
const inches = (characters: number) => `${(characters / charactersPerInch).toFixed(2)}"`

/**
 * An edge that can't move keeps its arrow as a disabled button, so the strip doesn't shift when a
 * limit is reached.
 */
const Arrow = ({ icon, label, onClick }: { icon: IconId; label: string; onClick: (() => void) | false }) => (
  <UiKitButton
    variant="quiet"
    size="xs"
    icon={icon}
    tooltip={label}
    {...(onClick ? { onClick } : { disabled: true })}
  />
)

/**
 * A part of 15 characters gets 15 / 85, about 17.6%. It may shrink below its content and cuts off
 * what doesn't fit, so that the shares stay true for a narrow margin.
 */
const Part = ({ characters, className, children }: { characters: number; className: string; children: ReactNode }) => (
  <div
    className={`tw:flex tw:min-w-0 tw:items-center tw:justify-between tw:gap-1 tw:overflow-hidden tw:py-1 tw:text-xs tw:tabular-nums tw:whitespace-nowrap ${className}`}
    style={{ width: `${(characters / paperWidth) * 100}%` }}
  >
    {children}
  </div>
)

/** The width of the paper with the text on it; its edges move by arrows. */
export function MarginRuler({ left, width, reset, ...edges }: MarginRulerProps) {
  const { translate } = useViewContext()
  const { 'left-edge': leftEdge, 'right-edge': rightEdge } = edges
  // With left 15 and width 60 the right part gets 10 characters, or 1.00", and the three shares
  // add up to 100%. Each arrow enlarges the part it stands in: those in the margins push an edge
  // into the text, those in the text push it out.
  return (
    <div className="tw:flex tw:overflow-hidden tw:rounded-md tw:inset-ring tw:inset-ring-border">
      <Part characters={left} className="tw:bg-light-ui-off tw:pl-2">
        {inches(left)}
        <Arrow
          icon="phosphor/caret-right"
          label={translate('ruler.left-in', 'Move left edge to the right')}
          onClick={leftEdge.increase}
        />
      </Part>
      <Part characters={width} className="tw:bg-selection">
        <Arrow
          icon="phosphor/caret-left"
          label={translate('ruler.left-out', 'Move left edge to the left')}
          onClick={leftEdge.decrease}
        />
        <span className="tw:flex tw:min-w-0 tw:items-center tw:gap-1">
          {reset && (
            <UiKitButton
              variant="quiet"
              size="xs"
              icon="phosphor/arrow-u-up-left"
              tooltip={translate('ruler.reset', 'Reset')}
              onClick={reset}
            />
          )}
          <span className="tw:truncate">
            {inches(width)} / {width} {translate('ruler.characters', 'characters')}
          </span>
        </span>
        <Arrow
          icon="phosphor/caret-right"
          label={translate('ruler.right-out', 'Move right edge to the right')}
          onClick={rightEdge.increase}
        />
      </Part>
      <Part characters={paperWidth - left - width} className="tw:bg-light-ui-off tw:pr-2">
        <Arrow
          icon="phosphor/caret-left"
          label={translate('ruler.right-in', 'Move right edge to the left')}
          onClick={rightEdge.decrease}
        />
        {inches(paperWidth - left - width)}
      </Part>
    </div>
  )
}
