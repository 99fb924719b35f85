/*
 * Draws the dialog that asks which strips of a resource go over to a new one and what that one is
 * called. The choice and the name live in local state, while the strips come from the schedule on
 * each render. Nothing is changed here: the button sends 'split-resource' with the strips that are
 * still valid, and its handler does the rest.
 */
import { useState } from 'react'
import type { Id } from '#domain/ids'
import { numberedName, shownName } from '#domain/schedule'
import { event, view } from '#page/core'
import { modalTitleId, UiAlert, UiCheckbox, UiDialogContent, UiTextField } from '#page/kit'
import { nameProblem } from '../texts'
import { useOf } from '../use'

/** Which strips get something else in place of a resource, and what that is called. */
export const SplitResource = view<{ info: { resourceId: Id } }>('production/split-resource', ({ info }, context) => {
  const { subscribe, translate } = context
  const { resourceId } = info
  const boardId = subscribe('current-board-id') ?? ''
  const document = subscribe('document')
  const resource = subscribe('resource', resourceId)
  // Undefined until somebody types; up to then the name field follows the suggested name.
  const [typed, setName] = useState<string>()
  // Holds every ticked id, including those of strips that have since lost the resource; `moved`
  // sorts those out.
  const [chosen, setChosen] = useState<ReadonlySet<Id>>(new Set())
  if (!resource || !document) return null
  const { stripIds } = useOf(subscribe, boardId, resourceId)
  const { category } = resource
  const oldName = shownName(resource)
  // Only undefined falls back to the suggestion. An emptied field stays empty instead of filling
  // itself again while somebody is typing.
  const name = typed ?? numberedName(document, category, oldName)
  const problem = nameProblem(document, translate, { category, name })
  // Filtering the current strips, rather than sending `chosen`, drops ids that no longer apply and
  // keeps the order of the list.
  const moved = stripIds.filter((id) => chosen.has(id))
  // With 5 strips and 2 of them ticked, 3 stay with the old resource; the two lines at the bottom
  // show these counts.
  const left = stripIds.length - moved.length
  // A new Set is made each time because React compares state by identity and would not draw again
  // after a change inside the old one.
  const toggle = (id: Id, isOn: boolean) =>
    setChosen(new Set(isOn ? [...chosen, id] : [...chosen].filter((other) => other !== id)))
  // Both resources need at least one strip. Ticking none leaves `moved` empty and ticking all 5
  // makes `left` 0, so neither can be sent; a resource with a single strip can't be split at all.
  const disabled = !subscribe('can-edit-topic?') || problem !== undefined || moved.length === 0 || left === 0
  return (
    <UiDialogContent
      titleId={modalTitleId}
      title={translate('resources.split-title', 'Split resource')}
      description={translate(
        'resources.split-text',
        'This resource is currently assigned to %1 strips. Choose the strips you want to split into a new resource.',
        [stripIds.length],
      )}
      bodyClassName="tw:flex tw:flex-col tw:gap-4"
      buttons={[
        { label: translate('resources.cancel', 'Cancel'), event: event('close-modal') },
        {
          label: translate('resources.split-now', 'Split'),
          disabled,
          event: event('split-resource', { resourceId, boardId, stripIds: moved, name }),
        },
      ]}
    >
      <UiAlert
        variant="warn"
        label={translate(
          'resources.split-warning',
          'This action can’t be undone. Splitting this resource will update its elements in the original script.',
        )}
      />
      <UiTextField
        autoFocus
        label={translate('resources.split-name', 'New resource name')}
        value={name}
        error={problem}
        onChange={(text) => setName(String(text ?? ''))}
      />
      <ul className="tw:flex tw:max-h-64 tw:flex-col tw:gap-1 tw:overflow-y-auto">
        {stripIds.map((id) => {
          // An empty heading gives way to the synopsis, and a strip without texts still gets a row
          // that can be ticked.
          const texts = subscribe('strip-texts', id)
          return (
            <li key={id}>
              <UiCheckbox
                checked={chosen.has(id)}
                onChange={(isOn) => toggle(id, isOn)}
                label={translate('schedule.strip', 'Strip %1', [texts?.number ?? ''])}
                description={<span className="tw:written">{texts?.heading || texts?.synopsis}</span>}
              />
            </li>
          )
        })}
      </ul>
      <div className="tw:text-muted-foreground tw:tabular-nums">
        <p>
          {left === 1
            ? translate('resources.one-still-tagged', "1 strip still tagged with '%1'.", [oldName])
            : translate('resources.still-tagged', "%1 strips still tagged with '%2'.", [left, oldName])}
        </p>
        <p>
          {moved.length === 1
            ? translate('resources.one-newly-tagged', "1 strip tagged with '%1'.", [name.trim()])
            : translate('resources.newly-tagged', "%1 strips tagged with '%2'.", [moved.length, name.trim()])}
        </p>
      </div>
    </UiDialogContent>
  )
})
