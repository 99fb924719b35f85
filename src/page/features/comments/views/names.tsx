import { useId, useRef, useState } from 'react'
import type { RichText } from '#domain/document'
import { assistantAccountId, assistantName, type Id, newId } from '#domain/ids'
import { event, type ViewContext, view } from '#page/core'
import { type FieldEditor, runEditorCommand, type TextKeys } from '#page/editor'
import { asTyped, cn, fuzzySearch, Listbox, popupFrame, UiAccountAvatar, UiIcon } from '#page/kit'

interface Name {
  id: Id
  name?: string
}

export const assistant = { id: assistantAccountId, name: assistantName }

/** Names of people and tags, wherever a text that is being written has one. */
export const NamesInText = view<{ places?: readonly Name[] }>('comments/names', ({ places }, { subscribe }) => {
  const rule = (kind: string, id: Id, text: string) =>
    `.rich-input .${kind}[data-target="${CSS.escape(id)}"]::before { content: ${JSON.stringify(text)}; }`
  const rules = [
    ...(places ?? subscribe('containers')).map(({ id, name = '' }) => rule('container-ref', id, name)),
    ...[...subscribe('comment-people'), assistant].map(({ id, name = '?' }) => rule('mention', id, `@${name}`)),
    ...subscribe('comment-tags').map(({ id, name }) => rule('tag', id, `#${name}`)),
  ]
  return <style>{rules.join('\n')}</style>
})

const signs = { mention: '@', tag: '#', 'container-ref': '/' } as const
type Kind = keyof typeof signs

/** Stands among the tags for one that has yet to be made. */
const newTag = 'new'

/** The sign that asked for the list, and where it stands. */
interface Asked {
  kind: Kind
  offset: number
  /** By the button, and not by a sign that may be none. */
  isMeant?: true
}

/** What a text can name, and the list in which one chooses it: a sign asks for that, and writing goes on filtering. */
export function useNames(
  { dispatch }: ViewContext,
  { text }: RichText,
  offers: { readonly [K in Kind]?: () => readonly Name[] },
) {
  const editor = useRef<FieldEditor>(undefined)
  const [asked, setAsked] = useState<Asked>()
  const [position, setPosition] = useState(0)

  const caret = editor.current?.selection.offset ?? text.length
  const typed = asked ? text.slice(asked.offset + 1, Math.max(asked.offset + 1, caret)) : ''
  // "Lunch @ noon" calls nobody.
  const kind = asked && text[asked.offset] === signs[asked.kind] && !/^\s/.test(typed) ? asked.kind : undefined
  const all = (kind && offers[kind]?.()) ?? []
  const name = typed.trim()
  const known = name ? fuzzySearch(name, ['name'], all, asTyped).map(({ item }) => item) : all
  const isNew = kind === 'tag' && name && !all.some((tag) => tag.name?.toLowerCase() === name.toLowerCase())
  const found = isNew ? [...known, { id: newTag, name }] : known
  // Whoever only writes a number sign makes no tag by Enter; who has asked for one does.
  const active =
    found.length === 0 || (known.length === 0 && position === 0 && !asked?.isMeant)
      ? -1
      : ((position % found.length) + found.length) % found.length

  const choose = (index: number) => {
    const field = editor.current
    const chosen = found[index]?.id
    if (!field || !asked || chosen === undefined) return
    const target = chosen === newTag ? newId() : chosen
    if (chosen === newTag) dispatch(event('create-comment-tag', { name, tagId: target }))
    runEditorCommand(field, [`pm/insert-${asked.kind}`, { offset: asked.offset, target, typed: typed.length }])
    field.focus({ offset: asked.offset + 2 })
    setAsked(undefined)
  }
  const open = (wanted: Asked) => {
    setPosition(0)
    setAsked(wanted)
  }
  return {
    editor,
    list: { kind, name, found, active, isFirstTag: kind === 'tag' && all.length === 0 && !name, choose, setPosition },
    /** A sign has been typed. */
    signTyped: (sign: string, offset: number) => {
      if (Object.hasOwn(offers, sign)) open({ kind: sign as Kind, offset })
    },
    /** Writes the sign. */
    ask: (wanted: Kind) => {
      const field = editor.current
      if (!field) return
      const { offset } = field.selection
      const gap = offset > 0 && !/\s/.test(field.content.text[offset - 1]!) ? ' ' : ''
      field.focus()
      runEditorCommand(field, ['quill/replace-text', { text: gap + signs[wanted], at: { offset, length: 0 } }])
      open({ kind: wanted, offset: offset + gap.length, isMeant: true })
    },
    /** The list takes its keys first. */
    keysBefore:
      (keys: TextKeys): TextKeys =>
      (key, field) => {
        const step = found.length > 0 ? { ArrowDown: 1, ArrowUp: -1 }[key] : undefined
        if (active < 0 && step === undefined) return keys(key, field)
        if (step !== undefined) setPosition(active < 0 ? found.length : active + step)
        else if (key === 'Enter' || key === 'Tab') choose(active)
        else if (key === 'Escape') setAsked(undefined)
        else return keys(key, field)
        return true
      },
  }
}

export type Names = ReturnType<typeof useNames>

/** Shows where something was asked for. */
export const NameList = view<Names['list'] & { atBottom?: boolean }>('comments/name-list', (props, { translate }) => {
  const { kind, name, found, active, isFirstTag, choose, setPosition, atBottom } = props
  const listId = useId()
  if (!kind || (found.length === 0 && !isFirstTag)) return null
  const labels = {
    tag: translate('comments.tags', 'Tags'),
    mention: translate('comments.people', 'Collaborators'),
    'container-ref': translate('comments.containers', 'Notes and beats'),
  }
  return (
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
        aria-label={labels[kind]}
        optionKey={(index) => found[index]?.id ?? ''}
        onPoint={setPosition}
        onChoose={choose}
        renderOption={(index) => (
          <>
            {kind === 'mention' ? (
              <UiAccountAvatar account={found[index]!} />
            ) : (
              <UiIcon icon={kind === 'tag' ? 'phosphor/hash' : 'phosphor/note'} className="tw:text-icon" />
            )}
            <span className="tw:truncate">
              {found[index]?.id === newTag ? translate('comments.new-tag', 'New tag “%1”', [name]) : found[index]?.name}
            </span>
          </>
        )}
      />
    </div>
  )
})
