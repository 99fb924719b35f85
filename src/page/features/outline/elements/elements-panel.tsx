import { useEffect } from 'react'
import type { StoryElementKind } from '#domain/outline'
import { event, type ViewContext, view } from '#page/core'
import { ColorSwatch, LedgerHint, LedgerLink, LedgerTitle, oneTabStop, UiKitButton, WindowedList } from '#page/kit'
import { ElementDetails } from './element-details'
import { SeriesElement } from './series-element'
import type { StoryElement } from './state'

type Row =
  | { key: string; kind: StoryElementKind; title: string; first: boolean }
  | { key: string; kind: StoryElementKind; element: StoryElement }

const kinds = ['characters', 'locations', 'storylines'] as const

const titles = ({ translate }: ViewContext): Record<StoryElementKind, string> => ({
  characters: translate('elements.characters', 'Characters'),
  locations: translate('elements.locations', 'Locations'),
  storylines: translate('elements.storylines', 'Storylines'),
})

const ElementList = view('outline/element-list', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const canEdit = subscribe('can-edit-topic?')
  const names = titles(context)
  const rows = kinds.flatMap((kind): Row[] => {
    const elements = subscribe('story-elements', kind)
    // Whoever plans a story knows its people before the script does.
    if (elements.length === 0 && !canEdit) return []
    return [
      { key: kind, kind, title: names[kind], first: kind === 'characters' },
      ...elements.map((element) => ({ key: `${kind} ${element.id ?? element.name}`, kind, element })),
    ]
  })
  if (rows.length === 0)
    return (
      <LedgerHint>{translate('elements.empty', 'Characters and locations appear here as you write them.')}</LedgerHint>
    )
  return (
    <div className="tw:h-full" {...oneTabStop}>
      <WindowedList
        items={rows}
        itemKey={(_index, { key }) => key}
        paddingTop="4px"
        paddingBottom="12px"
        renderItem={(_index, row) =>
          'element' in row ? (
            <LedgerLink
              first={<ColorSwatch color={row.element.color ?? 'gray'} />}
              written={row.element.name}
              measure={row.element.count || ''}
              onClick={() =>
                dispatch(
                  event('open-story-element', { kind: row.kind, name: row.element.name, elementId: row.element.id }),
                )
              }
            />
          ) : (
            <div className="tw:flex tw:items-end tw:justify-between tw:pr-3">
              <LedgerTitle first={row.first}>{row.title}</LedgerTitle>
              {canEdit && (
                <UiKitButton
                  variant="quiet"
                  size="xs"
                  icon="phosphor/plus"
                  iconSize={16}
                  tooltip={translate('outline.add', 'Add')}
                  aria-label={`${translate('outline.add', 'Add')}: ${row.title}`}
                  event={event('name-story-element', { kind: row.kind })}
                />
              )}
            </div>
          )
        }
      />
    </div>
  )
})

/** Who and what the story is about: as the script names them, and as far as somebody has told more. */
export const ElementsPanel = view('outline/elements-panel', (_props, { subscribe, dispatch }) => {
  const selected = subscribe('selected-element')
  const isGone = selected?.id !== undefined && subscribe('story-element', selected.id) === undefined
  // Whom only the script named becomes an element while one looks at it, be it by somebody else.
  const madeId =
    selected && selected.id === undefined
      ? subscribe('story-elements', selected.kind).find(({ name }) => name === selected.name)?.id
      : undefined
  useEffect(() => {
    if (madeId) dispatch(event('open-story-element', { elementId: madeId }))
  }, [madeId])
  if (!selected || isGone) return <ElementList />
  const isOwn = selected.id === undefined || subscribe('paragraph-kind', selected.id) !== undefined
  return isOwn ? <ElementDetails selected={selected} /> : <SeriesElement elementId={selected.id!} />
})
