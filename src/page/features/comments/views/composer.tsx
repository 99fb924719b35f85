import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { emptyRichText, type RichText } from '#domain/document'
import { assistantAccountId, assistantName, type Id, newId } from '#domain/ids'
import { type AppEvent, event, type Translate, view } from '#page/core'
import { type FieldEditor, RichInput, richInputKeys, runEditorCommand } from '#page/editor'
import { cn, fuzzySearch, isWriting, Listbox, popupFrame, UiAccountAvatar, UiIcon, UiKitButton } from '#page/kit'

/** Stands among the tags for one that has yet to be made. */
const newTag = 'new'

const assistant = { id: assistantAccountId, name: assistantName }

/** Names of people and tags, wherever a text that is being written has one. */
const Names = view<Pick<ComposerProps, 'places'>>('comments/names', ({ places }, { subscribe }) => {
  const rule = (kind: string, id: Id, text: string) =>
    `.rich-input .${kind}[data-target="${CSS.escape(id)}"]::before { content: ${JSON.stringify(text)}; }`
  const rules = [
    ...(places ?? subscribe('containers')).map(({ id, name }) => rule('container-ref', id, name)),
    ...[...subscribe('comment-people'), assistant].map(({ id, name = '?' }) => rule('mention', id, `@${name}`)),
    ...subscribe('comment-tags').map(({ id, name }) => rule('tag', id, `#${name}`)),
  ]
  return <style>{rules.join('\n')}</style>
})

type Kind = 'mention' | 'tag' | 'container-ref'
const signs = { mention: '@', tag: '#', 'container-ref': '/' } as const

/** The sign that asked for the list, and where it stands. */
interface Asked {
  kind: Kind
  offset: number
  /** By the button, and not by a sign that may be none. */
  isMeant?: true
}

const callsNobody = (translate: Translate): AppEvent =>
  event('add-toast', {
    kind: 'info',
    duration: 5000,
    text: translate(
      'comments.calls-nobody',
      "Editing a comment to add mentions won't send a notification to them. Try again on a new reply.",
    ),
  })

export interface ComposerProps {
  /** Of the field, for those who want to write in it. */
  id?: string
  value: RichText | undefined
  placeholder: string
  onChange: (value: RichText) => void
  onSubmit: () => void
  onCancel: () => void
  autoFocus?: boolean
  /** What somebody has chosen to answer: they write on here. */
  answers?: Id
  /** Opens its lists upwards. */
  atBottom?: boolean
  /** A comment that was sent calls nobody any more. */
  editing?: boolean
  /** For a request to the assistant: these places can be named in it, and neither people nor tags; Enter begins a line. */
  places?: readonly { id: Id; name: string }[]
  enterSubmits?: boolean
  /** Stands below the text in the same box, which is then made for several lines. */
  children?: ReactNode
}

/** Where one writes what one has to say. Behind "@" and "#" it offers people and tags, and writing goes on filtering. */
export const CommentComposer = view<ComposerProps>('comments/comment-composer', (props, context) => {
  const {
    value = emptyRichText,
    placeholder,
    onChange,
    onSubmit,
    onCancel,
    autoFocus,
    answers,
    atBottom,
    editing,
    places,
    enterSubmits = !places,
    children,
  } = props
  const { subscribe, dispatch, translate } = context
  const hasTools = children !== undefined
  const editor = useRef<FieldEditor>(undefined)
  const [asked, setAsked] = useState<Asked>()
  const [position, setPosition] = useState(0)
  const listId = useId()
  useEffect(() => {
    if (answers !== undefined && !isWriting()) editor.current?.focus({ offset: 'end' })
  }, [answers])

  const caret = editor.current?.selection.offset ?? value.text.length
  const typed = asked ? value.text.slice(asked.offset + 1, Math.max(asked.offset + 1, caret)) : ''
  const self = subscribe('current-account')?.id
  const choices = {
    mention: () => [
      ...subscribe('comment-people').filter(({ id }) => id !== self),
      ...(subscribe('assistant-answers?') ? [assistant] : []),
    ],
    tag: () => subscribe('comment-tags'),
    'container-ref': () => places ?? subscribe('containers'),
  }
  // "Lunch @ noon" calls nobody.
  const isThere = asked && value.text[asked.offset] === signs[asked.kind] && !/^\s/.test(typed)
  const all: readonly { id: Id; name?: string }[] = isThere ? choices[asked.kind]() : []
  const name = typed.trim()
  const known = name ? fuzzySearch(name, ['name'], all).map(({ item }) => item) : all
  const isNew =
    isThere && asked.kind === 'tag' && name && !all.some((tag) => tag.name?.toLowerCase() === name.toLowerCase())
  const found = isNew ? [...known, { id: newTag, name }] : known
  const isFirstTag = isThere && asked.kind === 'tag' && all.length === 0 && !name
  // Whoever only writes a number sign makes no tag by Enter; who has asked for one does.
  const active =
    found.length === 0 || (known.length === 0 && position === 0 && !asked?.isMeant)
      ? -1
      : ((position % found.length) + found.length) % found.length

  const choose = (index: number) => {
    const field = editor.current
    const chosen = found[index]?.id
    if (!field || !asked || chosen === undefined) return
    const { kind, offset } = asked
    const target = chosen === newTag ? newId() : chosen
    if (chosen === newTag) dispatch(event('create-comment-tag', { name, tagId: target }))
    runEditorCommand(field, [`pm/insert-${kind}`, { offset, target, typed: typed.length }])
    field.focus({ offset: offset + 2 })
    setAsked(undefined)
  }
  const ask = (kind: Kind) => {
    const field = editor.current
    if (!field) return
    const { offset } = field.selection
    const gap = offset > 0 && !/\s/.test(field.content.text[offset - 1]!) ? ' ' : ''
    field.focus()
    runEditorCommand(field, ['quill/replace-text', { text: gap + signs[kind], at: { offset, length: 0 } }])
    setPosition(0)
    setAsked({ kind, offset: offset + gap.length, isMeant: true })
  }
  const sendKeys = richInputKeys({
    submit: onSubmit,
    cancel: onCancel,
    enterSubmits,
    openPicker: (kind, offset) => {
      if (kind === 'footnote' || (kind !== 'container-ref' && places)) return
      const before = editor.current?.content.text.slice(0, offset) ?? ''
      // As in an address.
      if (/[\p{L}\p{N}]$/u.test(before)) return
      if (kind === 'mention' && editing) return dispatch(callsNobody(translate))
      setPosition(0)
      setAsked({ kind, offset })
    },
  })
  const keys: typeof sendKeys = (name, text) => {
    const step = found.length > 0 ? { ArrowDown: 1, ArrowUp: -1 }[name] : undefined
    if (active < 0 && step === undefined) return sendKeys(name, text)
    if (step !== undefined) setPosition(active < 0 ? found.length : active + step)
    else if (name === 'Enter' || name === 'Tab') choose(active)
    else if (name === 'Escape') setAsked(undefined)
    else return sendKeys(name, text)
    return true
  }
  const tool = (kind: Kind, label: string) => (
    <UiKitButton
      variant="quiet"
      size="xs"
      icon={kind === 'mention' ? 'phosphor/at' : 'phosphor/hash'}
      tooltip={label}
      keepFocus
      onClick={() => ask(kind)}
    />
  )
  return (
    <div className="tw:relative tw:min-w-0 tw:flex-1">
      <Names places={places} />
      <div
        className={cn(
          'tw:flex tw:min-h-8 tw:items-end tw:gap-1 tw:rounded-md tw:bg-page tw:py-1 tw:pr-1 tw:pl-2.5 tw:inset-ring tw:inset-ring-input tw:focus-within:inset-ring-2 tw:focus-within:inset-ring-ring tw:touch:min-h-11',
          hasTools && 'tw:flex-col tw:items-stretch tw:rounded-lg tw:pt-2.5 tw:pr-2 tw:pb-2 tw:pl-3',
        )}
      >
        <RichInput
          id={props.id}
          docKind="comment"
          value={value}
          placeholder={placeholder}
          editor={editor}
          autoFocus={autoFocus ?? false}
          keys={keys}
          onChange={onChange}
          className={cn(
            'tw:written tw:max-h-40 tw:min-w-0 tw:flex-1 tw:self-center tw:overflow-y-auto tw:wrap-anywhere tw:phone:text-base',
            hasTools && 'tw:min-h-15 tw:self-stretch',
          )}
        />
        {!editing && !places && tool('mention', translate('comments.mention', 'Mention a collaborator'))}
        {!places && subscribe('topic')[0] !== 'reviews' && tool('tag', translate('comments.add-tag', 'Add a tag'))}
        {children}
      </div>
      {(found.length > 0 || isFirstTag) && (
        <div
          className={cn(
            popupFrame,
            'tw:absolute tw:left-0 tw:z-(--z-menu) tw:w-60',
            atBottom ? 'tw:bottom-full tw:mb-1' : 'tw:top-full tw:mt-1',
          )}
        >
          {isFirstTag && (
            <p className="tw:px-2 tw:py-1.5 tw:text-muted-foreground">
              {translate('comments.first-tag', 'Type a name for a new tag')}
            </p>
          )}
          <Listbox
            id={listId}
            count={found.length}
            active={active}
            maxHeight={200}
            aria-label={
              {
                tag: translate('comments.tags', 'Tags'),
                mention: translate('comments.people', 'Collaborators'),
                'container-ref': translate('comments.containers', 'Notes and beats'),
              }[asked!.kind]
            }
            optionKey={(index) => found[index]?.id ?? ''}
            onPoint={setPosition}
            onChoose={choose}
            renderOption={(index) => (
              <>
                {asked?.kind !== 'mention' ? (
                  <UiIcon icon={asked?.kind === 'tag' ? 'phosphor/hash' : 'phosphor/note'} className="tw:text-icon" />
                ) : (
                  <UiAccountAvatar account={found[index]!} />
                )}
                <span className="tw:truncate">
                  {found[index]?.id === newTag
                    ? translate('comments.new-tag', 'New tag “%1”', [name])
                    : found[index]?.name}
                </span>
              </>
            )}
          />
        </div>
      )}
    </div>
  )
})
