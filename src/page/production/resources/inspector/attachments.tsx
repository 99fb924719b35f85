/*
 * Shows a resource's pictures and documents as one list and takes new ones by drop or by button.
 * Both ways in dispatch the same upload event, whose handler sorts the files, while removal goes
 * through a different event for pictures than for documents. Pictures are kept on the resource as
 * a list of keys, documents as an object keyed by attachment id. A card with an address opens as a
 * link in a new tab; one without opens the image preview.
 */
import type { Id } from '#domain/ids'
import { type Attachment, documentTypes, type Entity, pictureTypes } from '#domain/schedule'
import { event, view } from '#page/core'
import { FileDropArea, scriptImageUrl, UiFileButton, UiIcon, UiKitButton, UiPressable } from '#page/kit'
import { Section } from '../../schedule'

type Resource = Entity<'production/resource'>

/**
 * Picture types go in as they stand and document endings get a leading dot, so 'pdf' becomes
 * '.pdf'; the commas are what a file input's accept list needs. It narrows only the picker of the
 * upload button. Dropped files don't pass through it, which is one reason the upload handler
 * checks the kind of each file again.
 */
const acceptedFiles = [...pictureTypes, ...Object.keys(documentTypes).map((ending) => `.${ending}`)].join(',')

/** As people call them. */
const kindNames: Readonly<Record<string, string>> = {
  [documentTypes['pdf']!]: 'PDF',
  [documentTypes['doc']!]: 'Word',
  [documentTypes['docx']!]: 'Word',
  [documentTypes['rtf']!]: 'RTF',
  [documentTypes['txt']!]: 'Text',
  [documentTypes['md']!]: 'Markdown',
  [documentTypes['xls']!]: 'Excel',
  [documentTypes['xlsx']!]: 'Excel',
  [documentTypes['csv']!]: 'CSV',
}

interface CardProps {
  title: string
  detail: string
  /**
   * The thumbnail, and on a card without href also what the preview opens. Without a picture the
   * card shows a file icon.
   */
  picture?: string
  /** Where a document is read. */
  href?: string
  /**
   * Left out when the reader may not edit; the card then has no remove button.
   */
  onRemove?: () => void
}

const AttachmentCard = view<CardProps>('production/attachment-card', (props, { dispatch, translate }) => {
  const { title, detail, picture, href, onRemove } = props
  // Built once because the link and the pressable below wrap the same content.
  const words = (
    <>
      {picture ? (
        <img src={picture} alt="" loading="lazy" className="tw:size-10 tw:shrink-0 tw:rounded-sm tw:object-cover" />
      ) : (
        <UiIcon icon="phosphor/file" size={22} className="tw:mx-2 tw:shrink-0 tw:text-icon" />
      )}
      <span className="tw:min-w-0 tw:flex-1">
        <span className="tw:block tw:truncate">{title}</span>
        <span className="tw:block tw:text-xs tw:text-faint-foreground">{detail}</span>
      </span>
    </>
  )
  // The padding at the right keeps a long title from running under the remove button, which is
  // laid over that corner.
  const className = 'tw:flex tw:w-full tw:items-center tw:gap-2 tw:rounded-md tw:p-1 tw:pr-8 tw:hover:bg-light-ui-off'
  const remove = translate('resources.remove-attachment', 'Remove attachment')
  // The remove button is a sibling of the link or pressable and not its child, so a click on it
  // doesn't open the attachment as well.
  return (
    <li className="tw:relative">
      {href ? (
        <a className={className} href={href} target="_blank" rel="noreferrer">
          {words}
        </a>
      ) : (
        <UiPressable
          className={className}
          aria-label={title}
          onClick={() => dispatch(event('open-modal', { modalKey: 'image-preview', info: { src: picture ?? '' } }))}
        >
          {words}
        </UiPressable>
      )}
      {onRemove && (
        <UiKitButton
          className="tw:absolute tw:top-1 tw:right-1"
          variant="quiet"
          size="xs"
          icon="phosphor/x"
          tooltip={remove}
          aria-label={`${remove}: ${title}`}
          onClick={onRemove}
        />
      )}
    </li>
  )
})

/**
 * Sizes are rounded up to whole kilobytes: 1 byte reads as 1 KB and 1025 bytes as 2 KB. A type
 * without an entry in kindNames is shown as it is stored.
 */
const sizeText = ({ type, size }: Attachment) => `${kindNames[type] ?? type} · ${Math.ceil(size / 1024)} KB`

/** Pictures and documents; more can be dropped there. */
export const Attachments = view<{ resource: Resource }>('production/attachments', ({ resource }, context) => {
  const { subscribe, dispatch, translate, env } = context
  // A resource may lack either field, and the defaults let the rest treat that as an empty list.
  const { id: resourceId, images = [], attachments = {}, deleted } = resource
  const scriptId: Id | undefined = subscribe('current-script-id')
  // A deleted resource still shows its attachments, but dropping, uploading and removing are all
  // switched off for it.
  const canEdit = subscribe('can-edit-topic?') && !deleted
  const filesUrl = env.clientConfig?.filesUrl
  const documents = Object.entries(attachments)
  // Pictures and documents are uploaded by different routes, so both are asked. The second key
  // must stay the same as the requestKey built in the upload handler, or the progress line would
  // not appear for documents.
  const isComing =
    subscribe('image-coming?', resourceId) || subscribe('request-state', `upload-attachment ${resourceId}`)?.loading
  const take = (files: File[]) => dispatch(event('upload-resource-files', { resourceId, files }))
  // Serves as the figure in the section's heading and decides whether the hint for an empty list
  // appears.
  const count = images.length + documents.length
  return (
    <FileDropArea
      disabled={!canEdit}
      onFiles={take}
      className="tw:-m-1 tw:rounded-md tw:p-1 tw:data-dragging:inset-ring-2 tw:data-dragging:inset-ring-mark"
    >
      <Section
        name={translate('resources.attachments', 'Attachments')}
        value={count}
        flag="resource-attachments"
        usuallyOpen
        beside={
          canEdit && (
            <UiFileButton
              variant="quiet"
              size="xs"
              accept={acceptedFiles}
              label={translate('resources.upload', 'Upload')}
              disabled={isComing}
              onFiles={take}
            />
          )
        }
      >
        <ul>
          {scriptId !== undefined &&
            images.map((key) => (
              <AttachmentCard
                key={key}
                title={translate('resources.image-attachment', 'Image attachment')}
                detail={translate('resources.image', 'Image')}
                picture={scriptImageUrl(filesUrl, scriptId, key)}
                onRemove={
                  canEdit ? () => dispatch(event('remove-image', { entityId: resourceId, imageId: key })) : undefined
                }
              />
            ))}
          {documents.map(([id, file]) => (
            <AttachmentCard
              key={id}
              title={file.name}
              detail={sizeText(file)}
              href={`${filesUrl ?? ''}/attachments/${scriptId}/${id}/${encodeURIComponent(file.name)}`}
              onRemove={
                canEdit
                  ? () => dispatch(event('remove-resource-attachment', { resourceId, attachmentId: id }))
                  : undefined
              }
            />
          ))}
        </ul>
        {isComing && <p role="status">{translate('resources.uploading', 'Uploading attachments…')}</p>}
        {count === 0 && !isComing && (
          <p className="tw:text-muted-foreground">
            {canEdit
              ? translate(
                  'resources.drop-files',
                  'Drop images or files here, or click Upload. Documents: maximum 5 MB each.',
                )
              : translate('resources.no-attachments', 'No attachments yet.')}
          </p>
        )}
      </Section>
    </FileDropArea>
  )
})
