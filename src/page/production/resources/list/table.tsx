import type { CSSProperties } from 'react'
import type { Id } from '#domain/ids'
import { columnsShown, shownName } from '#domain/schedule'
import { event, type ViewContext, view } from '#page/core'
import { cn, UiKitButton, WindowedList } from '#page/kit'
import { asColumnHead, asRow, asRowHead, Cell, rowClass, rowKeys, rowProps } from '../../schedule'
import { resourceMenu } from '../menu'
import { nameProblem } from '../texts'
import { resourceColumns } from './columns'
import { SelectionBar } from './selection-bar'

const shownColumns = ({ subscribe }: ViewContext): string[] =>
  columnsShown(resourceColumns, subscribe('view-settings', 'resource'))

const ResourceRow = view<{ boardId: Id; id: Id }>('production/resource-list-row', ({ boardId, id }, context) => {
  const { subscribe, dispatch, translate } = context
  const resource = subscribe('resource', id)
  const document = subscribe('document')
  if (!resource) return null
  const { category } = resource
  const name = shownName(resource) || translate('schedule.unnamed', 'Unnamed resource')
  const contact = resource.contact === undefined ? undefined : subscribe('contact', resource.contact)
  return (
    <div data-row={id} className="tw:flow-root">
      <div
        {...rowProps(context, { boardId, id, name, menu: () => resourceMenu(context, id), isFixed: true })}
        className={cn('board-row strip', rowClass(context, id))}
      >
        <span {...asRowHead()}>
          <button type="button" data-grip aria-label={name}>
            {resource.categoryNumber}
          </button>
        </span>
        <Cell
          id={id}
          column="name"
          label={translate('resources.column-name', 'Name')}
          text={name}
          typed={resource.content.text}
          shown={
            <>
              <span className="tw:written">{name}</span>
              {contact && <span className="tw:pl-2 tw:text-faint-foreground">{contact.name || contact.email}</span>}
            </>
          }
          read={(typed) => {
            const problem = document && nameProblem(document, translate, { category, name: typed, ownId: id })
            return problem ? { problem } : { value: typed }
          }}
          save={(typed) => dispatch(event('rename-resource', { resourceId: id, name: String(typed) }))}
        />
        {shownColumns(context).map((key) => {
          const { text, shown, isNumber } = resourceColumns[key]!
          const value = text(subscribe, boardId, resource)
          return (
            <span key={key} role="cell" title={value} className={cn(isNumber && 'tw:text-right')}>
              {shown ? shown(translate, value) : value}
            </span>
          )
        })}
      </div>
    </div>
  )
})

const CategoryBar = view<{ id: Id; count: number }>('production/resource-category', ({ id, count }, context) => {
  const { subscribe, translate } = context
  const category = subscribe('breakdown-tags').find((each) => each.id === id)
  return (
    <div {...asRow} className="board-row day">
      <span {...asRowHead()} className="name">
        {category?.label ?? translate('schedule.resources', 'Resources')}{' '}
        <span className="tw:font-normal tw:text-(--bar-muted)">{count}</span>
      </span>
    </div>
  )
})

/** Each category with its rows, as one list. */
function rowsOf({ subscribe }: ViewContext, boardId: Id): (Id | { category: Id; count: number })[] {
  const ids = subscribe('shown-resources', boardId)
  const known = new Set(subscribe('resource-categories').map(({ id }) => id))
  const categoryOf = (id: Id | undefined) => {
    const category = id === undefined ? undefined : subscribe('resource', id)?.category
    return category === undefined || known.has(category) ? category : 'other'
  }
  return ids.flatMap((id, index) => {
    const category = categoryOf(id)
    if (category === undefined || category === categoryOf(ids[index - 1])) return [id]
    return [{ category, count: ids.filter((other) => categoryOf(other) === category).length }, id]
  })
}

/** All people, places and things of a shoot. */
export const Resources = view<{ boardId: Id }>('production/resource-list', ({ boardId }, context) => {
  const { subscribe, translate } = context
  const projectId = subscribe('current-project-id')
  // Their names stand in the rows.
  if (projectId !== undefined) subscribe('contact-ids', projectId)
  const columns = shownColumns(context)
  const rows = rowsOf(context, boardId)
  const isDeleted = subscribe('resource-place') === 'deleted'
  const widths = ['64px', 'minmax(120px, 1fr)', ...columns.map((key) => resourceColumns[key]!.width)]
  return (
    <section
      aria-label={translate('resources.all', 'All Resources')}
      className="strip-list tw:flex tw:h-full tw:min-h-0 tw:flex-col tw:rounded-sheet tw:bg-page tw:shadow-page"
      style={{ '--strip-columns': widths.join(' '), '--day-name': '1 / -1' } as CSSProperties}
    >
      <SelectionBar boardId={boardId} />
      <div role="table" className="tw:contents">
        <div className="board-head">
          <div {...asRow} className="board-row">
            <span {...asColumnHead}>{translate('dood.column-number', 'No.')}</span>
            <span {...asColumnHead}>{translate('resources.column-name', 'Name')}</span>
            {columns.map((key) => (
              <span key={key} {...asColumnHead} className={cn(resourceColumns[key]!.isNumber && 'tw:text-right')}>
                {resourceColumns[key]!.label(translate)}
              </span>
            ))}
          </div>
        </div>
        {rows.length > 0 && (
          <div className="tw:min-h-0 tw:flex-1" {...rowKeys(context)}>
            <WindowedList
              className="strip-scroller"
              ofTable
              items={rows}
              itemKey={(_index, row) => (typeof row === 'string' ? row : row.category)}
              renderItem={(_index, row) =>
                typeof row === 'string' ? (
                  <ResourceRow boardId={boardId} id={row} />
                ) : (
                  <CategoryBar id={row.category} count={row.count} />
                )
              }
            />
          </div>
        )}
      </div>
      {rows.length === 0 && (
        <div className="tw:grid tw:justify-items-start tw:gap-2 tw:px-5 tw:py-3">
          <p className="tw:text-sm tw:text-muted-foreground">{translate('resources.none', 'No resources here')}</p>
          {subscribe('can-edit-topic?') && !isDeleted && (
            <UiKitButton
              variant="outline"
              size="sm"
              icon="phosphor/plus"
              label={translate('resources.new', 'New Resource')}
              event={event('open-new-resource', { categoryId: subscribe('resource-place') })}
            />
          )}
        </div>
      )}
    </section>
  )
})
