/*
 * Draws the paper as three parts in a row, the left margin, the text and the right margin, each as
 * wide as its share of the paper. The two arrows of an edge stand on either side of it, one in the
 * margin and one in the text, and call that edge's increase or decrease. No state is kept here:
 * the caller hands in the measures and the steps that are possible, and has to pass new measures
 * after a step.
 */
import type { CSSProperties, ReactNode } from 'react'
import { useViewContext } from '#page/core'
import { UiKitButton } from '../button/kit-button'
import { cn } from '../class-names'
import type { IconId } from '../icon/icon-id'

/**
 * In characters, which at ten to the inch makes 8.5 inches. The three parts always add up to it.
 */
const paperWidth = 85
const charactersPerInch = 10

/** Both directions in which an edge of the text can go, by a step each; nothing where it can't. */
interface Edge {
  /**
   * A step to the right for either edge: it narrows the text at the left edge and widens it at the
   * right one.
   */
  increase: (() => void) | false
  decrease: (() => void) | false
}

export interface MarginRulerProps {
  /** From the paper's edge to the text, in characters. */
  left: number
  /**
   * In characters too. Together with `left` it must not exceed the paper, as the right margin is
   * what remains: 15 and 60 leave 10.
   */
  width: number
  leftEdge: Edge
  rightEdge: Edge
  reset?: (() => void) | false
  className?: string
}

const inches = (characters: number) => `${(characters / charactersPerInch).toFixed(2)}"`

/**
 * Where a step is impossible the arrow is disabled rather than left out, so the row keeps its
 * layout at the limits.
 */
const Arrow = ({ icon, label, onClick }: { icon: IconId; label: string; onClick: (() => void) | false }) => (
  <UiKitButton
    variant="quiet"
    size="xs"
    icon={icon}
    iconSize={10}
    tooltip={label}
    className="tw:finger tw:h-6 tw:w-4 tw:min-w-0 tw:rounded-none tw:px-0"
    {...(onClick ? { onClick } : { disabled: true })}
  />
)

/**
 * The share goes through a custom property because an inline width would win over the class that
 * sets an automatic width on phones. 17 characters of 85 give 20%.
 */
const Part = ({ characters, className, children }: { characters: number; className?: string; children: ReactNode }) => (
  <div
    className={cn(
      'tw:flex tw:w-(--part) tw:min-w-0 tw:items-center tw:justify-between tw:phone:w-auto tw:phone:px-0',
      className,
    )}
    style={{ '--part': `${(characters / paperWidth) * 100}%` } as CSSProperties}
  >
    {children}
  </div>
)

/** The width of the paper with the text on it; its edges move by arrows. On a phone these need all the room there is. */
export function MarginRuler({ left, width, leftEdge, rightEdge, reset = false, className }: MarginRulerProps) {
  const { translate } = useViewContext()
  return (
    <div
      role="group"
      aria-label={translate('editor.margins', 'Margins')}
      className={cn(
        'tw:flex tw:h-6 tw:touch:h-11 tw:bg-light-ui-off tw:font-ui tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground tw:tabular-nums',
        className,
      )}
    >
      <Part characters={left} className="tw:pl-2">
        <span className="tw:phone:hidden">{inches(left)}</span>
        <Arrow
          icon="phosphor/caret-right"
          label={translate('ruler.left-in', 'Move left edge to the right')}
          onClick={leftEdge.increase}
        />
      </Part>
      <Part characters={width} className="tw:border-x tw:border-input tw:bg-page tw:text-foreground tw:phone:flex-1">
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
              className="tw:size-5"
              tooltip={translate('ruler.reset', 'Reset')}
              onClick={reset}
            />
          )}
          <span className="tw:truncate">
            {inches(width)} / {width}{' '}
            <span className="tw:phone:hidden">{translate('ruler.characters', 'characters')}</span>
          </span>
        </span>
        <Arrow
          icon="phosphor/caret-right"
          label={translate('ruler.right-out', 'Move right edge to the right')}
          onClick={rightEdge.increase}
        />
      </Part>
      <Part characters={paperWidth - left - width} className="tw:pr-2">
        <Arrow
          icon="phosphor/caret-left"
          label={translate('ruler.right-in', 'Move right edge to the left')}
          onClick={rightEdge.decrease}
        />
        <span className="tw:phone:hidden">{inches(paperWidth - left - width)}</span>
      </Part>
    </div>
  )
}
