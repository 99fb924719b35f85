import { type Paragraph, paragraphsOfOrder } from '#domain/document'
import { beatOrder } from '#domain/outline'
import { view } from '#page/core'
import { RichTextView } from '#page/kit'

/** The acts and the inbox, each with its beats: the first one says that it begins there. */
function partsOf(beats: readonly Paragraph[]): Paragraph[][] {
  const parts: Paragraph[][] = []
  for (const beat of beats)
    if (beat.act !== undefined || beat.inbox || parts.length === 0) parts.push([beat])
    else parts.at(-1)!.push(beat)
  return parts
}

/** The beats as their reader gets them: without the script there is no other order than their own. */
export const ReviewedOutline = view('reviews/reviewed-outline', (_props, { subscribe, translate }) => {
  const document = subscribe('reviewed-document')
  if (!document || !subscribe('draft-ready?')) return null
  const parts = partsOf(paragraphsOfOrder({ document }, beatOrder))
  return (
    <div className="tw:h-full tw:overflow-y-auto">
      <article className="tw:written tw:mx-auto tw:min-h-full tw:max-w-3xl tw:bg-page tw:px-24 tw:py-16 tw:shadow-small tw:max-md:px-6">
        {parts.map((beats, index) => (
          <section key={beats[0]!.id} className="tw:pb-8">
            <h2 className="tw:pb-4 tw:font-ui tw:text-xs tw:font-medium tw:text-faint-foreground">
              {beats[0]!.inbox
                ? translate('outline.inbox', 'Inbox')
                : beats[0]!.act || translate('outline.act', 'Act %1', [index + 1])}
            </h2>
            {beats.map(({ id, title, content }) => (
              <section key={id} className="tw:pb-5">
                <h3 className="tw:font-bold">{title?.text || translate('editor.untitled', 'Untitled')}</h3>
                {content && <RichTextView text={content} />}
              </section>
            ))}
          </section>
        ))}
      </article>
    </div>
  )
})
