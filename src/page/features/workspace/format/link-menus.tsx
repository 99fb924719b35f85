/*
 * Shows where a link leads, takes it away, and ties selected text to a new one. The two menus
 * remove a link by sending toggle-inline-format with the range that linkedText finds, whereas
 * LinkField sends it without a range through linkTo, which closes the popover as well. The field
 * and the names under it both rely on namesFor, so a name taken on submit is the first one in the
 * list.
 */
import { type FormEvent, useState } from 'react'
import { isAddress, linkTarget, paragraphPlainText, richTextOf, richTextRuns } from '#domain/document'
import type { Id } from '#domain/ids'
import { type AppDb, event, type Subscribe, type ViewContext, view } from '#page/core'
import { Input, UiKitButton } from '#page/kit'
import { useReturnToText } from './use-return-to-text'

/**
 * One flag for three users: the toolbar's popover opens by it, the bubble stays away while it is
 * set, and linkTo closes it.
 */
export const linkPopover = 'link-popover'

/** So many names are offered at once. */
const mostNames = 6

const line = 'tw:flex tw:items-center tw:gap-1 tw:p-1 tw:pl-3'

/** The whole linked text around the caret, or around where the selection begins. */
function linkedText(
  { document, ui: { focusState } }: AppDb,
  mark: 'link' | 'paragraph-link',
): { offset: number; length: number } | undefined {
  const paragraph = focusState && document?.paragraphs[focusState.paragraphId]
  const content = paragraph && richTextOf(paragraph, focusState.field)
  // At 'end' there is no number to compare with. The callers then spread undefined, which adds no
  // range to their event.
  if (!content || focusState.offset === 'end') return undefined
  // A link may lie in several runs, as when one word of it is bold. Runs that touch and share a
  // target are joined: plain 'see ', linked 'the ' and linked bold 'map' give one entry with
  // offset 4 and length 7.
  const linked: { offset: number; length: number; link: string }[] = []
  let offset = 0
  for (const { text, attrs } of richTextRuns(content)) {
    const last = linked.at(-1)
    const link = attrs[mark]
    // The last entry must end exactly here. The same address twice with plain text between stays
    // two links, so removing one leaves the other.
    if (link && last?.link === link && last.offset + last.length === offset) last.length += text.length
    else if (link) linked.push({ offset, length: text.length, link })
    // Plain runs count as well, or the offsets of later links would be too small.
    offset += text.length
  }
  const caret = focusState.offset
  // Both ends belong to the link: one with offset 4 and length 7 is found from 4 to 11. Where two
  // links touch, the earlier one is taken.
  const found = linked.find(({ offset, length }) => caret >= offset && caret <= offset + length)
  // The target is left out on purpose: callers spread this after `link: undefined`, and a `link`
  // in it would overwrite that and keep the link.
  return found && { offset: found.offset, length: found.length }
}

/** Where a link leads, and the way there. */
export const LinkMenu = view<{ link: string }>('workspace/link-menu', (props, context) => {
  const { translate, dispatch, system } = context
  const target = linkTarget(props.link)
  return (
    <div className={`${line} tw:max-w-80`}>
      <span className="tw:min-w-0 tw:flex-1 tw:truncate">{props.link}</span>
      {target && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/arrow-square-out"
          tooltip={translate('link.open', 'Open')}
          event={event('open-url', { url: target })}
        />
      )}
      {context.subscribe('can-edit-topic?') && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/link-break"
          tooltip={translate('link.remove', 'Remove link')}
          onClick={() => dispatch(event('toggle-inline-format', { link: undefined, ...linkedText(system.db, 'link') }))}
          keepFocus
        />
      )}
    </div>
  )
})

/** The note, beat or character that a text leads to. */
export const ParagraphLinkMenu = view<{ targetId: Id }>(
  'workspace/paragraph-link-menu',
  ({ targetId }, { subscribe, dispatch, translate, system }) => {
    const target = subscribe('paragraph-by-id', targetId)
    // Used whether or not the target is found, so a link to a paragraph that is gone can still be
    // removed. The range is worked out on the click, from the caret's place at that moment.
    const remove = subscribe('can-edit-topic?') && (
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/link-break"
        tooltip={translate('link.remove', 'Remove link')}
        onClick={() =>
          dispatch(
            event('toggle-inline-format', { paragraphLink: undefined, ...linkedText(system.db, 'paragraph-link') }),
          )
        }
        keepFocus
      />
    )
    if (!target)
      return (
        <div className={line}>
          {translate('link.not-found', 'Not found')}
          {remove}
        </div>
      )
    return (
      <div className={`${line} tw:max-w-64`}>
        <span className="tw:min-w-0 tw:flex-1 tw:written tw:truncate">
          {target.title?.text ?? paragraphPlainText(target)}
        </span>
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/arrow-square-out"
          tooltip={translate('link.open', 'Open')}
          event={event('follow-paragraph-link', { paragraphId: targetId })}
        />
        {remove}
      </div>
    )
  },
)

/** Notes and beats whose titles hold what is typed; one that is called so comes first. */
function namesFor(subscribe: Subscribe, query: string) {
  // Empty text is contained in every name, so an untouched field offers the first six containers.
  const words = query.trim().toLowerCase()
  const isMeant = ({ name }: { name: string }) => name.trim().toLowerCase() === words
  const named = subscribe('containers').filter(({ name }) => name.toLowerCase().includes(words))
  // Exact names are moved up before the cut, or one in seventh place would be lost. For 'act', the
  // names Act one, Act and Fact become Act, Act one, Fact.
  return [...named.filter(isMeant), ...named.filter((each) => !isMeant(each))].slice(0, mostNames)
}

const linkTo = ({ dispatch }: ViewContext, target: { link?: string } | { paragraphLink: Id }) => {
  dispatch(event('toggle-inline-format', target))
  dispatch(event('close-ui-flag', { key: linkPopover }))
}

const LinkedNames = view<{ query: string }>('workspace/linked-names', ({ query }, context) => (
  <div className="tw:flex tw:max-w-80 tw:flex-col tw:pt-1">
    {namesFor(context.subscribe, query).map(({ id, kind, name }) => (
      <UiKitButton
        key={id}
        variant="quiet"
        size="sm"
        icon={kind === 'note' ? 'phosphor/note' : 'elements/beat'}
        label={name}
        className="tw:written tw:justify-start"
        onClick={() => linkTo(context, { paragraphLink: id })}
      />
    ))}
  </div>
))

/** A field for the address that the selected text shall lead to, or for the name of a note. */
export const LinkField = view('workspace/link-field', (_props, context) => {
  const { translate, system } = context
  const [text, setText] = useState('')
  const [refused, setRefused] = useState(false)
  useReturnToText()
  const save = (formEvent: FormEvent) => {
    // Otherwise the browser would submit the form itself and load a page.
    formEvent.preventDefault()
    const link = text.trim()
    // Empty text is kept from namesFor, where it would match the first container.
    const [named] = link ? namesFor(system.read, link) : []
    // The order decides. Empty text sends an undefined link, and a name wins if the text is no
    // address or is exactly that name. So 'exam' links to a note called Example, while an address
    // that is only part of a note's name stays an address. What is left is refused, and the
    // popover stays open.
    if (!link) linkTo(context, { link: undefined })
    else if (named && (!isAddress(link) || named.name.trim().toLowerCase() === link.toLowerCase()))
      linkTo(context, { paragraphLink: named.id })
    else if (isAddress(link)) linkTo(context, { link })
    else setRefused(true)
  }
  return (
    <form className="tw:p-2" onSubmit={save}>
      <div className="tw:flex tw:gap-2">
        <Input
          autoFocus
          aria-label={translate('link.address', 'Address')}
          aria-invalid={refused || undefined}
          placeholder="https://example.com"
          className="tw:w-64"
          value={text}
          onChange={({ target }) => {
            setText(target.value)
            // The refusal was about the earlier text, so it goes as soon as that changes.
            setRefused(false)
          }}
        />
        <UiKitButton submit variant="outline" label={translate('link.ok', 'OK')} />
      </div>
      <LinkedNames query={text} />
      {refused && (
        <p role="alert" className="tw:pt-1 tw:text-xs tw:text-destructive">
          {translate('link.refused', 'A link can lead to a web page or an email address.')}
        </p>
      )}
    </form>
  )
})
