/*
 * Draws what a series tells of one element: its head, description, color, alias, pictures and
 * beats. Everything is looked up by the element's id, and without a usable element nothing is
 * drawn. The button to the series and the pictures each need one more id, and are left out while
 * theirs is absent.
 */
import type { Id } from '#domain/ids'
import { kindOfElement } from '#domain/outline'
import { event, view } from '#page/core'
import { ColorSwatch, RichTextView, UiKitButton, UiScriptImage } from '#page/kit'
import { Fact, GroupTitle } from '../panel/parts'
import { ElementBeats } from './element-beats'
import { ElementHead, ElementName } from './element-head'

/** What a series says of somebody or something. It is told in the series' own document, for all of its scripts. */
export const SeriesElement = view<{ elementId: Id }>(
  'outline/series-element',
  ({ elementId }, { subscribe, translate }) => {
    const element = subscribe('story-element', elementId)
    // The two ids serve different parts: this one is what the pictures are loaded with, the
    // draft's is where the button leads.
    const scriptId = subscribe('bible-script-id')
    const draftId = subscribe('bible-draft-id')
    // Something found under the id that is no story element is treated like nothing found.
    if (!element || !kindOfElement(element)) return null
    // The empty list lets the length and the mapping below do without a check. The main picture
    // has no default, so without one no picture is marked as main.
    const { title, content, color = 'gray', alias, images = [], imageKey } = element
    // An element without a title still gets a string, which the head, the name and the label of
    // the section share.
    const name = title?.text ?? ''
    return (
      <section aria-label={name} className="tw:h-full tw:overflow-y-auto tw:pb-6">
        <ElementHead element={{ name, count: 0, color, imageKey, images, ofSeries: true }}>
          <ElementName name={name} />
        </ElementHead>
        <div className="tw:flex tw:flex-col tw:items-start tw:gap-2 tw:pt-1 tw:pr-5 tw:pb-2 tw:pl-12">
          {content?.text && (
            <p className="beat-text">
              <RichTextView text={content} />
            </p>
          )}
          <dl className="tw:w-full">
            <Fact label={translate('color.label', 'Color')}>
              <span className="tw:mr-2">
                <ColorSwatch color={color} />
              </span>
            </Fact>
            {alias && (
              <Fact label={translate('elements.alias', 'Alias')}>
                <span className="tw:written tw:mr-2">{alias}</span>
              </Fact>
            )}
          </dl>
          {draftId && (
            <UiKitButton
              variant="outline"
              size="sm"
              label={translate('series.open', 'Open the series')}
              event={event('switch-topic', { topic: ['drafts', draftId] })}
            />
          )}
        </div>
        {scriptId && images.length > 0 && (
          <section aria-label={translate('elements.pictures', 'Pictures')}>
            <GroupTitle title={translate('elements.pictures', 'Pictures')} />
            <div className="tw:grid tw:grid-cols-2 tw:gap-2 tw:pr-5 tw:pl-12">
              {images.map((key) => (
                <UiScriptImage key={key} scriptId={scriptId} imageKey={key} main={key === imageKey} />
              ))}
            </div>
          </section>
        )}
        <ElementBeats elementId={elementId} />
      </section>
    )
  },
)
