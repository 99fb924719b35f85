import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import {
  cn,
  contextMenuHandler,
  dropArea,
  isDragged,
  LedgerLink,
  LedgerTitle,
  ledgerLine,
  oneTabStop,
  roomForLong,
  WindowedList,
} from '#page/kit'
import { PageLength, SceneRow, sceneArea } from '../workspace'
import { BeatDots } from './board/beat-facts'
import { beatArea, beatSource } from './board/drag'
import { beatMenuItems } from './menu'
import { BeatPanel } from './panel/beat-panel'
import { actLabel } from './series'

type Row = { kind: 'title'; id: string; title: string } | { kind: 'beat'; id: Id } | { kind: 'scene'; id: Id }

const BeatRow = view<{ beatId: Id; placed: boolean }>('outline/beat-row', (props, context) => {
  const { beatId, placed } = props
  const { subscribe, dispatch, translate } = context
  return (
    <LedgerLink
      {...beatSource(context, beatId)}
      data-beat={beatId}
      className={isDragged(beatId) ? 'tw:opacity-40' : undefined}
      first={<BeatDots beatId={beatId} />}
      written={subscribe('paragraph-text', beatId, 'title')?.text.trim() || translate('editor.untitled', 'Untitled')}
      measure={placed && <PageLength lines={subscribe('section-lines', beatId)} />}
      onClick={() => dispatch(event('go-to-beat', { beatId }))}
      onContextMenu={contextMenuHandler(context, beatMenuItems({ read: subscribe, translate }, beatId))}
    />
  )
})

const BeatList = view('outline/beat-list', (_props, context) => {
  const { subscribe, translate } = context
  const { acts, inbox } = subscribe('board')
  const withScenes = subscribe('workspace-view') === 'script' && !subscribe('script-access-denied?')
  const scenes = (beatId: Id): Row[] =>
    withScenes ? subscribe('beat-scenes', beatId).map((id) => ({ kind: 'scene', id })) : []
  const placed = new Set(subscribe('beats-in-script'))
  const before = withScenes ? subscribe('scenes-before-beats') : []
  const rows: Row[] = [
    ...before.map((id): Row => ({ kind: 'scene', id })),
    ...acts.flatMap(({ name, beats }, index): Row[] => [
      { kind: 'title', id: `act ${index}`, title: actLabel(context, { name }, index) },
      ...beats.flatMap((id): Row[] => [{ kind: 'beat', id }, ...scenes(id)]),
    ]),
    ...(inbox.length > 0 ? [{ kind: 'title', id: 'inbox', title: translate('outline.inbox', 'Inbox') } as const] : []),
    ...inbox.map((id): Row => ({ kind: 'beat', id })),
  ]
  return (
    <nav
      ref={dropArea(beatArea(context, ledgerLine), sceneArea(context))}
      {...oneTabStop}
      data-contents
      aria-label={translate('sidebar.nav', 'Contents')}
      className={cn('tw:h-full', roomForLong)}
    >
      <WindowedList
        items={rows}
        itemKey={(_index, { id }) => id}
        paddingBottom="12px"
        renderItem={(index, row) => {
          if (row.kind === 'title') return <LedgerTitle first={index === 0}>{row.title}</LedgerTitle>
          return row.kind === 'scene' ? (
            <SceneRow id={row.id} />
          ) : (
            <BeatRow beatId={row.id} placed={placed.has(row.id)} />
          )
        }}
      />
    </nav>
  )
})

/** The beats in their acts, each with its scenes while the script shows; or what there is to tell of one beat. */
export const BeatContents = view('outline/beat-contents', (_props, { subscribe }) => {
  const selected = subscribe('selected-beat')
  return selected && subscribe('paragraph-kind', selected) ? <BeatPanel beatId={selected} /> : <BeatList />
})
