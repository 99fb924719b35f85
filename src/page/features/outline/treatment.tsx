/*
 * Lays out the beats of the board as one running text that can be edited in place, act by act.
 * Treatment takes the acts and the inbox from 'board' and passes only ids down; BeatText then
 * subscribes to the title and scenes label of its own beat. Each beat is a focusable section
 * around a title field and a body field, so keys are handled at two levels: cardKeys on the
 * section, beatKeys in the fields.
 */
import type { Id } from '#domain/ids'
import { beatOrder, type Direction } from '#domain/outline'
import { view } from '#page/core'
import { BlockFieldContainer, InlineFieldContainer, useKeptKeyboard } from '#page/editor'
import { cn } from '#page/kit'
import { BeatMark } from './beat-mark'
import { TreatmentTools } from './board/board-tools'
import { beatKeys, cardKeys } from './card-keys'
import { cardId } from './events'
import { actLabel } from './series'
import './outline.css'

/**
 * Beats stand in a single column here, so just up and down lead to a neighbour; another direction
 * finds no step and gives undefined.
 */
const steps: Partial<Record<Direction, 1 | -1>> = { up: -1, down: 1 }

/**
 * The label uses || after trim, so a title of mere spaces is announced as "Untitled" too, not as
 * an empty name.
 */
const BeatText = view<{ beatId: Id }>('outline/beat-text', ({ beatId }, context) => {
  const { subscribe, system, translate } = context
  // Reads the order when it is called, not at render, so a beat that moved meanwhile is still
  // found at its current place. With ids a, b, c and beat b, up gives a and down gives c; up from
  // a asks for index -1 and down from c for index 3, both undefined.
  const beside = (direction: Direction) => {
    const ids = system.read('beat-ids')
    return steps[direction] && ids[ids.indexOf(beatId) + steps[direction]]
  }
  // Both fields get the same paragraph, order path and write permission, so title and body become
  // read-only together.
  const shared = { paragraphId: beatId, orderPath: beatOrder, readOnly: !subscribe('can-edit-topic?') }
  return (
    <section
      id={cardId(beatId)}
      aria-label={subscribe('paragraph-text', beatId, 'title')?.text.trim() || translate('editor.untitled', 'Untitled')}
      className="outline-beat"
      data-beat={beatId}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: beats are walked through by keys, as the cards on the board
      tabIndex={0}
      onKeyDown={cardKeys(context, beatId, beside)}
    >
      <BeatMark beatId={beatId} />
      <InlineFieldContainer
        {...shared}
        field="title"
        className="outline-title"
        placeholder={translate('editor.untitled', 'Untitled')}
        keys={beatKeys(context, beatId, 'title')}
      />
      <span className="outline-scenes no-sel">{subscribe('beat-scenes-label', beatId)}</span>
      <BlockFieldContainer
        {...shared}
        placeholder={translate('outline.what-happens', 'What happens?')}
        keys={beatKeys(context, beatId, 'content')}
      />
    </section>
  )
})

/** All beats of the story as one flowing text, on a sheet like the script's. */
export const Treatment = view('outline/treatment', (_props, { subscribe, system, translate }) => {
  // As a hook it has to stay above the early return below, or React would see a different number
  // of hooks between renders.
  useKeptKeyboard(system)
  const page = subscribe('page-render-params')
  const font = subscribe('script-font-state')
  // The analysis counts here just by being there; its value isn't used.
  if (!page || !font || !subscribe('analysis')) return null
  const { acts, inbox } = subscribe('board')
  // Others may take a beat out of the story while somebody writes in it.
  const writtenIn = inbox.find((id) => subscribe('beat-open?', id))
  // Sizes follow the page: a fontSize of 16 and a widthFactor of 0.6 make --cell 9.6px, while
  // --line-factor is a bare number. An act is keyed by its first beat, so another beat in front
  // gives the section a new key and React mounts it anew.
  return (
    <div className="tw:relative tw:h-full">
      <div id="outline-container" className="tw:h-full tw:overflow-auto">
        <div
          className={cn('page outline-text', font.fontClass)}
          style={{
            width: page.pageWidth,
            fontSize: page.fontSize,
            ['--page-font-size' as string]: `${page.fontSize}px`,
            ['--line' as string]: `${page.fontSize}px`,
            ['--line-factor' as string]: 1.45,
            ['--cell' as string]: `${page.fontSize * font.widthFactor}px`,
            ['--page-margin' as string]: `${page.leftMargin}px`,
          }}
        >
          {acts.map(({ name, beats }, index) => (
            <section key={beats[0]}>
              <h2 className="act-name">{actLabel({ subscribe, translate }, { name }, index)}</h2>
              {beats.map((id) => (
                <BeatText key={id} beatId={id} />
              ))}
            </section>
          ))}
          {writtenIn && (
            <section>
              <h2 className="act-name">{translate('outline.inbox', 'Inbox')}</h2>
              <BeatText beatId={writtenIn} />
            </section>
          )}
          {acts.length === 0 && (
            <p className="tw:text-faint-foreground">
              {translate('outline.no-beats', 'What happens in the story stands here, beat by beat.')}
            </p>
          )}
        </div>
      </div>
      <TreatmentTools />
    </div>
  )
})
