/*
 * Shows a sample page on two sheets, the beginning of the text above and the foot of the first
 * page below, and lets its measures be changed in place. Each control reads the current values
 * through paperFormat and writes through changePage, which hands them to changeFormat as one
 * change. Nothing is kept here, so the ruler, the sheets and the text all follow the same stored
 * format. Paper size and number of lines depend on each other, and so do left margin and width,
 * which is why each pair is written together.
 */
import type { PageFormat } from '#domain/document'
import { papers, paperWords } from '#domain/layout'
import { type ViewContext, view } from '#page/core'
import { MarginRuler, SettingsRow, UiKitButton, UiToggleGroup } from '#page/kit'
import { LiveText } from '../live-page/live-text'
import { beginning, firstPageFoot } from '../live-page/passages'
import { LiveSheet, paperFormat, Stage } from '../live-page/sheet'
import { changeFormat } from './set-format'

/** So many lines more or fewer than usual still make a page. */
const mostDifference = 3
/**
 * In rising order, because the ruler takes the first larger value for a step up and the last
 * smaller one for a step down: from 12.5 that is 15 or 10.
 */
const margins = [10, 12.5, 15] as const
/**
 * Limits for moving the right edge only. Moving the left margin changes the width without looking
 * at them: going from margin 15 and width 60 to margin 10 gives width 65.
 */
const [narrowest, widest] = [50, 63]
/** Below the top margin, in lines: what a page's lines leave of it is the bottom margin. */
const room = { letter: 60, a4: 64 } as const

/**
 * Takes several fields at once so that they are undone together. `{ marginLeft: 12.5, width: 62.5
 * }` becomes the paths `page, marginLeft` and `page, width` in a single event. A field given as
 * undefined is still written, as undefined.
 */
export const changePage = (context: ViewContext, changes: Partial<PageFormat>) =>
  changeFormat(
    context,
    Object.entries(changes).map(([field, value]) => [['page', field], value]),
  )

/**
 * A new size also brings its own usual number of lines, so lines added or taken away on the old
 * paper are dropped. Without that, the count would be measured against the wrong `room` and the
 * wrong usual value.
 */
const PaperSize = view('settings/paper-size', (_props, context) => {
  const { translate } = context
  const label = translate('layout.paper', 'Paper size')
  return (
    <SettingsRow label={label}>
      <UiToggleGroup
        aria-label={label}
        value={paperFormat(context).page.paperSize ?? 'letter'}
        onChange={(size) => changePage(context, { paperSize: size, lines: papers[size].lines })}
        items={[
          { value: 'letter', label: translate('layout.letter', 'Letter') },
          { value: 'a4', label: 'A4' },
        ]}
      />
    </SettingsRow>
  )
})

/** The foot of the page, which moves by lines. */
const BottomMargin = view('settings/bottom-margin', (_props, context) => {
  const { translate } = context
  const { paperSize = 'letter', lines, marginLeft } = paperFormat(context).page
  const usual = papers[paperSize].lines
  // With 54 lines on letter paper, 60 - 54 leaves 6 lines, shown as 1.00" because six lines make
  // an inch.
  const below = room[paperSize] - lines
  // A step is disabled if it changes nothing or lands more than three lines from the usual count.
  // If the stored count is already five too many, one line less is still four off and stays
  // disabled, and only the way back to the usual works.
  const steps = [
    { icon: 'phosphor/plus', label: translate('layout.more-lines', 'One line more'), to: lines + 1 },
    { icon: 'phosphor/minus', label: translate('layout.fewer-lines', 'One line less'), to: lines - 1 },
    { icon: 'phosphor/arrow-u-up-left', label: translate('layout.usual-lines', 'Back to the usual lines'), to: usual },
  ] as const
  // The band is as high as the lines left over, but at least 28px so that the buttons keep their
  // room. The inches come from `below` itself, so they stay right when the band is drawn higher
  // than the margin.
  return (
    <div
      className="tw:flex tw:items-center tw:font-ui tw:text-xs tw:text-faint-foreground tw:tabular-nums tw:touch:min-h-11"
      style={{ height: `max(28px, calc(${below} * var(--line)))` }}
    >
      <span className="tw:pl-2" style={{ width: `calc(${marginLeft} * var(--cell))` }}>
        {(below / 6).toFixed(2)}"
      </span>
      <span className="tw:flex tw:items-center tw:gap-1 tw:pl-2">
        <span id="page-layout-lines" className="tw:mr-1 tw:text-muted-foreground">
          {lines} {translate('editor.lines', 'lines')}
        </span>
        {steps.map(({ icon, label, to }) => (
          <UiKitButton
            key={icon}
            variant="quiet"
            size="xs"
            icon={icon}
            iconSize={14}
            tooltip={label}
            className="tw:finger-y"
            disabled={to === lines || Math.abs(to - usual) > mostDifference}
            onClick={() => changePage(context, { lines: to })}
          />
        ))}
      </span>
    </div>
  )
})

/** The page as the settings make it: how it begins, and how the first one ends. */
export const PageStage = view('settings/page-stage', (_props, context) => {
  const { subscribe } = context
  const document = subscribe('document')
  const analysis = subscribe('analysis')
  const format = paperFormat(context)
  const { width, marginLeft } = format.page
  // The foot needs both the text and its analysis, and is left out in a narrow window. The lower
  // sheet is drawn all the same, since it holds the control for the bottom margin.
  const foot = document && analysis && !subscribe('narrow-window?') ? firstPageFoot(document, analysis) : undefined
  // The right edge of the text stays where it is.
  const moveMargin = (to: number | undefined) =>
    to !== undefined && (() => changePage(context, { marginLeft: to, width: width + marginLeft - to }))
  // Only the width changes here, by one cell at a time, so the left margin stays put. A width of
  // 62.5 can't grow, as 63.5 is over the limit, but it can shrink to 61.5.
  const moveEdge = (to: number) => () => changePage(context, { width: to })
  const edges = { left: marginLeft, width }
  return (
    <Stage>
      <PaperSize />
      <LiveSheet {...edges} className="tw:rounded-t-sheet">
        <MarginRuler
          {...edges}
          className="tw:relative tw:z-1"
          leftEdge={{
            increase: moveMargin(margins.find((margin) => margin > marginLeft)),
            decrease: moveMargin(margins.findLast((margin) => margin < marginLeft)),
          }}
          rightEdge={{
            // A narrow left margin makes lines that are wider than this. They may become shorter again.
            increase: width + 1 <= widest && moveEdge(width + 1),
            decrease: width - 1 >= narrowest && moveEdge(width - 1),
          }}
        />
        <div className="tw:pt-1 tw:pl-2 tw:font-ui tw:text-xs tw:text-faint-foreground">1"</div>
        <div className="live-lines" style={{ ['--lines' as string]: 7 }}>
          {document && <LiveText paragraphs={beginning(document)} format={format} />}
        </div>
      </LiveSheet>
      <LiveSheet {...edges} className="tw:mt-1.5 tw:rounded-b-sheet">
        {foot && (
          <div className="live-lines live-foot" style={{ ['--lines' as string]: 7 }}>
            <LiveText paragraphs={foot.paragraphs} format={format} />
            {foot.goesOn && <span className="live-more">{paperWords.more}</span>}
          </div>
        )}
        <BottomMargin />
      </LiveSheet>
    </Stage>
  )
})
