import type { ReactNode } from 'react'
import { event, view } from '#page/core'
import { takesOver } from '#page/kit'
import { BackButton } from '../back-button'
import { StoryElementImage } from './element-image'
import type { StoryElement } from './state'

const keepKeyboard = (head: HTMLElement | null) => takesOver(head?.querySelector('button'))

/** The way back to the list, the element's picture, and beside it its name with what can be done to it. */
export const ElementHead = view<{ element: StoryElement; children: ReactNode }>(
  'outline/element-head',
  ({ element, children }, { translate }) => (
    <header
      ref={keepKeyboard}
      className="tw:grid tw:grid-cols-[20px_24px_minmax(0,1fr)_auto] tw:items-center tw:gap-x-3 tw:pr-3 tw:pl-4"
    >
      <BackButton tooltip={translate('elements.back', 'All elements')} event={event('open-story-element', {})} />
      <StoryElementImage className="tw:size-6" element={element} />
      {children}
    </header>
  ),
)

export const ElementName = ({ name }: { name: string }) => (
  <h2 className="tw:written tw:truncate tw:text-base tw:leading-7">{name}</h2>
)
