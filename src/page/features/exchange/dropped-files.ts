import { event, type System } from '#page/core'

const carriesFiles = ({ dataTransfer }: DragEvent) => dataTransfer?.types.includes('Files') === true

/**
 * Files may be let go anywhere. Whatever took them first (a place between the paragraphs of the page) has kept the event
 * for itself; without this the browser would leave the page to show the file.
 */
export function listenToFiles({ dispatch, read }: System): void {
  const isOffered = () => read('topic')[0].startsWith('desk') || read('topic')[0] === 'drafts'
  const show = (over: boolean) => {
    if (over !== (read('file-drag-over?') === true)) dispatch(event('file-drag-over', { over }))
  }
  document.addEventListener('dragover', (event) => {
    if (!carriesFiles(event) || event.defaultPrevented) return
    event.preventDefault()
    if (event.dataTransfer) event.dataTransfer.dropEffect = isOffered() ? 'copy' : 'none'
    show(read('topic')[0].startsWith('desk'))
  })
  document.addEventListener('dragleave', ({ relatedTarget }) => {
    if (!relatedTarget) show(false)
  })
  document.addEventListener('drop', (dragEvent) => {
    show(false)
    if (!carriesFiles(dragEvent) || dragEvent.defaultPrevented) return
    dragEvent.preventDefault()
    if (isOffered()) dispatch(event('files-dropped', { files: [...(dragEvent.dataTransfer?.files ?? [])] }))
  })
}
