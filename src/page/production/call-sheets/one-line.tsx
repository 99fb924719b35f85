import { useMemo } from 'react'
import { paperPages } from '#domain/reports/papers'
import { view } from '#page/core'
import { PagedPreview } from '../reports'

/** The whole shoot, a line for each scene. */
export const OneLine = view('production/one-line', (_props, { subscribe }) => {
  const source = subscribe('paper-source')
  const boardId = subscribe('current-board-id')
  const sheets = useMemo(
    () => (source && boardId !== undefined ? paperPages(source, { kind: 'oneliner', boardId }).sheets : []),
    [source, boardId],
  )
  return <PagedPreview sheets={sheets} />
})
