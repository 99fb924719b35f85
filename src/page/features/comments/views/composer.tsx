import { type ReactNode, useEffect } from 'react'
import { emptyRichText, type RichText } from '#domain/document'
import type { Id } from '#domain/ids'
import { type AppEvent, event, type Translate, view } from '#page/core'
import { RichInput, richInputKeys, type TextKeys } from '#page/editor'
import { cn, isWriting, UiKitButton } from '#page/kit'
import { assistant, NameList, type Names, NamesInText, useNames } from './names'

const callsNobody = (translate: Translate): AppEvent =>
  event('add-toast', {
    kind: 'info',
    duration: 5000,
    text: translate(
      'comments.calls-nobody',
      "Editing a comment to add mentions won't send a notification to them. Try again on a new reply.",
    ),
  })

/** A text that is written and then sent. */
interface WrittenText {
  /** Of the field, for those who want to write in it. */
  id?: string
  value: RichText | undefined
  placeholder: string
  onChange: (value: RichText) => void
  onSubmit: () => void
}

interface BoxProps {
  text: WrittenText
  names: Names
  keys: TextKeys
  autoFocus?: boolean
  /** Opens its list upwards. */
  atBottom?: boolean
  /** For several lines, with what else it holds below them. */
  isLarge?: boolean
  children: ReactNode
}

const Box = ({ text, names, keys, autoFocus = false, atBottom, isLarge, children }: BoxProps) => (
  <div className="tw:relative tw:min-w-0 tw:flex-1">
    <div
      className={cn(
        'tw:flex tw:min-h-8 tw:items-end tw:gap-1 tw:rounded-md tw:bg-page tw:py-1 tw:pr-1 tw:pl-2.5 tw:inset-ring tw:inset-ring-input tw:focus-within:inset-ring-2 tw:focus-within:inset-ring-ring tw:touch:min-h-11',
        isLarge && 'tw:flex-col tw:items-stretch tw:rounded-lg tw:pt-2.5 tw:pr-2 tw:pb-2 tw:pl-3',
      )}
    >
      <RichInput
        id={text.id}
        docKind="comment"
        value={text.value ?? emptyRichText}
        placeholder={text.placeholder}
        editor={names.editor}
        autoFocus={autoFocus}
        keys={names.keysBefore(keys)}
        onChange={text.onChange}
        className={cn(
          'tw:written tw:max-h-40 tw:min-w-0 tw:flex-1 tw:self-center tw:overflow-y-auto tw:wrap-anywhere tw:phone:text-base',
          isLarge && 'tw:min-h-15 tw:self-stretch',
        )}
      />
      {children}
    </div>
    <NameList {...names.list} atBottom={atBottom} />
  </div>
)

export interface ComposerProps extends WrittenText {
  onCancel: () => void
  autoFocus?: boolean
  /** What somebody has chosen to answer: they write on here. */
  answers?: Id
  /** Opens its lists upwards. */
  atBottom?: boolean
  /** A comment that was sent calls nobody any more. */
  editing?: boolean
}

/** Where one writes what one has to say. Behind "@" and "#" it offers people and tags. */
export const CommentComposer = view<ComposerProps>('comments/comment-composer', (props, context) => {
  const { value = emptyRichText, onSubmit, onCancel, autoFocus, answers, atBottom, editing } = props
  const { subscribe, dispatch, translate } = context
  const self = subscribe('current-account')?.id
  const names = useNames(context, value, {
    mention: () => [
      ...subscribe('comment-people').filter(({ id }) => id !== self),
      ...(subscribe('assistant-answers?') ? [assistant] : []),
    ],
    tag: () => subscribe('comment-tags'),
    'container-ref': () => subscribe('containers'),
  })
  const { editor, ask, signTyped } = names
  useEffect(() => {
    if (answers !== undefined && !isWriting()) editor.current?.focus({ offset: 'end' })
  }, [answers])
  const keys = richInputKeys({
    submit: onSubmit,
    cancel: onCancel,
    enterSubmits: true,
    openPicker: (sign, offset) => {
      const before = editor.current?.content.text.slice(0, offset) ?? ''
      // As in an address.
      if (/[\p{L}\p{N}]$/u.test(before)) return
      if (sign === 'mention' && editing) dispatch(callsNobody(translate))
      else signTyped(sign, offset)
    },
  })
  const tool = { variant: 'quiet', size: 'xs', keepFocus: true } as const
  return (
    <Box text={props} names={names} keys={keys} autoFocus={autoFocus} atBottom={atBottom}>
      <NamesInText />
      {!editing && (
        <UiKitButton
          {...tool}
          icon="phosphor/at"
          tooltip={translate('comments.mention', 'Mention a collaborator')}
          onClick={() => ask('mention')}
        />
      )}
      {subscribe('topic')[0] !== 'reviews' && (
        <UiKitButton
          {...tool}
          icon="phosphor/hash"
          tooltip={translate('comments.add-tag', 'Add a tag')}
          onClick={() => ask('tag')}
        />
      )}
    </Box>
  )
})

export interface RequestProps extends WrittenText {
  /** What can be named in it. */
  places: readonly { id: Id; name: string }[]
  /** Else it begins a line. */
  enterSubmits?: boolean
  /** Stands below the text in the same box. */
  children: ReactNode
}

/** Where one asks the assistant for something. */
export const RequestComposer = view<RequestProps>('comments/request-composer', (props, context) => {
  const { value = emptyRichText, onSubmit, places, enterSubmits, children } = props
  const names = useNames(context, value, { 'container-ref': () => places })
  const keys = richInputKeys({
    submit: onSubmit,
    cancel: () => undefined,
    enterSubmits,
    openPicker: names.signTyped,
  })
  return (
    <Box text={props} names={names} keys={keys} atBottom isLarge>
      <NamesInText places={places} />
      {children}
    </Box>
  )
})
