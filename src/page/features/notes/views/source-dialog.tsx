import { type FormEvent, useState } from 'react'
import { event, type Modals, view } from '#page/core'
import { modalTitleId, UiDialogContent, UiTextField } from '#page/kit'

const fields = ['title', 'authors', 'year', 'publisher', 'url'] as const
type Facts = Partial<Record<(typeof fields)[number], string | undefined>>

/** What is known of a source, for everybody who wants to look it up. */
export const SourceDialog = view<{ info: Modals['source'] }>('notes/source-dialog', (props, context) => {
  const { subscribe, dispatch, translate } = context
  const { sourceId, cite } = props.info
  const known = sourceId ? subscribe('paragraph-by-id', sourceId) : undefined
  const [typed, setTyped] = useState<Facts>({})
  // What others write meanwhile stays, but for the fields that are typed in here.
  const shown: Facts = {
    ...known?.source,
    authors: known?.source?.authors?.join('; '),
    title: known?.title?.text,
    ...typed,
  }
  const labels = {
    title: translate('sources.title', 'Title'),
    authors: translate('sources.authors', 'Authors'),
    year: translate('sources.year', 'Year'),
    publisher: translate('sources.publisher', 'Publisher'),
    url: translate('sources.url', 'Web address'),
  }
  const save = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    const said = Object.fromEntries(fields.map((field) => [field, shown[field]?.trim() || undefined]))
    const { title, authors, ...facts } = said
    const people = authors?.split(';').flatMap((name) => name.trim() || [])
    if (!title && !facts['url']) return
    dispatch(
      event('save-source', {
        cite,
        sourceId,
        title: title ?? facts['url']!,
        facts: { ...facts, ...(people && { authors: people }) },
      }),
    )
  }
  return (
    <form className="tw:contents" onSubmit={save}>
      <UiDialogContent
        titleId={modalTitleId}
        title={known ? translate('sources.edit', 'Edit source') : translate('sources.add', 'Add source')}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('prompt.cancel', 'Cancel'), event: event('close-modal') },
          {
            label: translate('sources.save', 'Save'),
            submit: true,
            disabled: !shown.title?.trim() && !shown.url?.trim(),
          },
        ]}
      >
        {fields.map((field) => (
          <UiTextField
            key={field}
            label={labels[field]}
            autoFocus={field === 'title'}
            value={shown[field] ?? ''}
            {...(field === 'authors' && { placeholder: 'Quill, M.; Abel, F.' })}
            onChange={(value) => setTyped((before) => ({ ...before, [field]: String(value ?? '') }))}
          />
        ))}
      </UiDialogContent>
    </form>
  )
})
