/*
 * Lays out the two sides of one paragraph as columns, each text being a separate field of that
 * paragraph. A dual paragraph also gets a cue field above each text; other kinds show the texts
 * alone.
 */
import { formatSceneNumber } from '#domain/document'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { textElementId } from '../caret/text-dom'
import { ParagraphField, type ParagraphFieldProps } from './paragraph-field'
import { RemoteCarets } from './remote-carets'

/**
 * Both cues carry the same dialogue number, and the mark sets the right one apart with an r.
 */
const sides = [
  { cue: 'character', text: 'content', mark: '' },
  { cue: 'rightCharacter', text: 'rightContent', mark: 'r' },
] as const

/** Two speeches at once, or picture and sound: two texts side by side, the speeches under their cues. */
export const TextColumns = view<ParagraphFieldProps>('editor/text-columns', (props, { subscribe }) => {
  const { paragraphId } = props
  const number = subscribe('paragraph-by-id', paragraphId)?.dialogueNumber
  const isDual = subscribe('paragraph-kind', paragraphId) === 'dual'
  // The name must come after the spread props to win over a field passed in. It also goes into the
  // element id and the carets, which keeps the texts of one paragraph apart.
  const field = (name: string, className?: string) => (
    <div id={textElementId(paragraphId, name)} className={cn('paragraph-text', className)}>
      <ParagraphField {...props} field={name} />
      <RemoteCarets paragraphId={paragraphId} field={name} />
    </div>
  )
  return (
    <div className="text-columns">
      {sides.map(({ cue, text, mark }) => (
        <div key={text} className="text-column">
          {isDual && (
            <div className="dual-cue">
              {number !== undefined && (
                <span className="dialogue-number no-sel">
                  {formatSceneNumber({ number }, { numbers: { digits: 3 } })}
                  {mark}
                </span>
              )}
              {field(cue, 'upper-case-true')}
            </div>
          )}
          {field(text)}
        </div>
      ))}
    </div>
  )
})
