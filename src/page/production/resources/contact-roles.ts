/*
 * Keeps the description of project contacts in step with the resources they stand for. followRoles
 * compares who bore a resource before an edit with who bears it now, and sends 'hand-on-role' when
 * that differs. The handler then takes the role text from the former contact and gives it to the
 * new one. The db passed in must already hold the edit, with `before` as the state ahead of it.
 */
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { type Entity, entityById, shownName } from '#domain/schedule'
import { type AppDb, defineEvents, event, type System, type Translate } from '#page/core'

type Resource = Entity<'production/resource'>

/**
 * Blank and missing parts drop out, so no stray dash is left; the parts that stay are not trimmed.
 */
export const joined = (...parts: (string | undefined)[]) => parts.filter((part) => part?.trim()).join(' - ')

/** What a contact is said to be that stands for a resource: "Cast - Ines". */
export function roleText(translate: Translate, resource: Pick<Resource, 'tagType' | 'content' | 'department'>): string {
  const kinds: Readonly<Record<string, string>> = {
    'tag/cast': translate('resources.cast', 'Cast'),
    'tag/set': translate('resources.set', 'Set'),
  }
  // Kinds other than cast and set have no prefix: a crew member shown as "Ana" in the department
  // "Camera" gives "Ana - Camera".
  return joined(kinds[resource.tagType], shownName(resource), resource.department)
}

const resourceIn = ({ document }: AppDb, id: Id) => document && entityById(document, 'production/resource', id)

/**
 * A deleted resource counts as borne by nobody, even while its contact field is still filled.
 */
const bearerOf = (resource: Resource | undefined) => (resource?.deleted ? undefined : resource?.contact)

/** A role goes from one to another, by hand or because that is taken back. */
export function followRoles({ db, dispatch }: System, ops: readonly ParagraphOp[], before: AppDb): void {
  if (db.document?.kind !== 'schedule') return
  for (const [kind, params] of ops) {
    if (kind !== 'set-fields' || params.remote) continue
    const { id: resourceId = '' } = params
    const [from, to] = [before, db].map((state) => bearerOf(resourceIn(state, resourceId)))
    if (from !== to) dispatch(event('hand-on-role', { resourceId, from, to }))
  }
}

export const events = defineEvents({
  'hand-on-role': ({ db, read, translate }, { resourceId, from = '', to = '' }) => {
    const resource = resourceIn(db, resourceId)
    if (!resource) return undefined
    const role = roleText(translate, resource)
    const say = (contactId: Id, description: string) =>
      event('update-project-contact', { contactId, changes: { description } })
    const bearer = db.contacts?.[to]
    // The resource itself already has its new bearer here, so a match is another resource that the
    // former contact still stands for; its role takes the place of the lost one.
    const other = read('resources').find((each) => bearerOf(each) === from)
    return {
      dispatch: [
        // What somebody wrote about them stays.
        ...(db.contacts?.[from]?.description === role ? [say(from, other ? roleText(translate, other) : '')] : []),
        ...(bearer && !bearer.description?.trim() ? [say(to, role)] : []),
      ],
    }
  },
})
