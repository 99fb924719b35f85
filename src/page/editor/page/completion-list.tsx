import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { cn, popupFrame } from '#page/kit'
import { useListPlace } from './use-list-place'

const listIdOf = (paragraphId: Id) => `autocompleter-${paragraphId}-listbox`

export const completionOptionId = (paragraphId: Id, index: number) => `${listIdOf(paragraphId)}-option-${index}`

/** Under the end of a line: what it may become. Keys go to the field. */
export const CompletionList = view<{ paragraphId: Id }>(
  'editor/completion-list',
  ({ paragraphId }, { subscribe, dispatch, translate }) => {
    const completion = subscribe('completion', paragraphId)
    const { list, above } = useListPlace(completion?.options.length ?? 0, completion?.index ?? 0)
    if (!completion) return null
    const right = subscribe('paragraph-kind', paragraphId) === 'transition'
    return (
      <div
        ref={list}
        role="listbox"
        id={listIdOf(paragraphId)}
        aria-label={translate('editor.completions', 'Suggestions')}
        className={cn('autocompleter no-sel', popupFrame, right && 'autocompleter-right', above && 'above-line')}
        style={right ? undefined : { left: `calc(${completion.start} * var(--cell) - 10px)` }}
      >
        {completion.options.map((option, index) => (
          <div
            key={option}
            role="option"
            id={completionOptionId(paragraphId, index)}
            tabIndex={-1}
            aria-selected={index === completion.index}
            className="autocompleter-option"
            onMouseDown={(mouseEvent) => {
              mouseEvent.preventDefault()
              mouseEvent.stopPropagation()
              dispatch(event('choose-completion', { paragraphId, position: index }))
            }}
          >
            {option}
          </div>
        ))}
      </div>
    )
  },
)
