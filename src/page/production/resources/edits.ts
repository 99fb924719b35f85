/*
 * Turns what users do with resources into document ops and follow-up events: creating, renaming,
 * recategorising, deleting, linking and giving them contacts. Inputs are checked against the
 * current document before anything is written, and a refused name usually ends in a toast. A new
 * contact takes several events, since the contact has to be created before the resource may point
 * to it. Ids are made in the handlers, so that ops and follow-up events can share them.
 */
import type { Id } from '#domain/ids'
import {
  addMainSet,
  addResource,
  availabilityStatus,
  changeCategory,
  deleteResources,
  entityById,
  inSteps,
  linkResource,
  linkToAllSheets,
  type NewResource,
  nameFault,
  setFields,
} from '#domain/schedule'
import { type AppEvent, defineEvents, event } from '#page/core'
import { edits } from '../schedule'
import { joined, roleText } from './contact-roles'
import { nameProblem } from './texts'
import type { NewResourceForm } from './types'

export const warn = (text: string, duration = 3000): AppEvent => event('add-toast', { kind: 'warn', text, duration })

/**
 * An event is a pair of name and params. The caller can't know the new id when it passes its
 * follow-up event, so the id is added here, replacing any resourceId already in there; the cast is
 * needed because the event's type is open.
 */
const withResource = (follow: AppEvent | undefined, resourceId: Id): AppEvent[] =>
  follow ? [event(follow[0], { ...follow[1], resourceId } as never)] : []

/** Only what the category has a use for. */
function fieldsOf({ department, address, contactId, newContact }: NewResourceForm, kind: string | undefined) {
  // The form may still hold input from a category chosen earlier, so an address typed for a set is
  // left out once the category is crew.
  const isCrew = kind === 'tag/crew'
  // Blank texts are left out rather than stored. An existing contact is skipped when a new one was
  // filled in, since 'resource-contact-made' sets that one later.
  return {
    ...(isCrew && department?.trim() && { department: department.trim() }),
    ...(isCrew && contactId !== undefined && !newContact && { contact: contactId }),
    ...(kind === 'tag/set' && address?.trim() && { address: address.trim() }),
  } satisfies Partial<NewResource>
}

/**
 * Handlers wrapped in `edits` return only document ops, where an empty list changes nothing. The
 * others return ops and events together, or undefined when there is nothing to do.
 */
export const events = defineEvents({
  'open-new-resource': (_context, info) => ({ dispatch: [event('open-modal', { modalKey: 'new-resource', info })] }),
  'create-resource': ({ db, read, newId }, { form, linkTo, onCreated }) => {
    const { document } = db
    const category = read('resource-categories').find(({ id }) => id === form.categoryId)
    // Checks once more what the dialog has checked, as the document may have moved on. It stops
    // without a toast, and the dialog stays open because 'close-modal' is never reached.
    if (!document || !category || nameFault(document, category.id, form.name)) return undefined
    // The ops, the contact event and the caller's follow-up event all refer to this one id.
    const resourceId = newId()
    const isCrew = category.kind === 'tag/crew'
    const projectId = read('current-project-id')
    // New contacts are kept for crew within a project; for other kinds the typed contact is
    // ignored.
    const contact = isCrew && projectId !== undefined ? form.newContact : undefined
    // The resource has to be added before the two steps that link it. A new contact without a
    // description gets one from name and department, as in "Gaffer - Electric". A caller's
    // onCreated takes the place of focusing the resource, and a resource made for linkTo isn't
    // focused either.
    return {
      docOps: inSteps(
        document,
        (next) => addResource(next, { id: resourceId, name: form.name, category, ...fieldsOf(form, category.kind) }),
        (next) => (linkTo === undefined ? [] : linkResource(next, linkTo, resourceId)),
        (next) => (form.linkToAll ? linkToAllSheets(next, resourceId) : []),
      ),
      dispatch: [
        event('close-modal'),
        ...(contact && projectId !== undefined
          ? [
              event('add-resource-contact', {
                resourceId,
                fields: { ...contact, description: contact.description?.trim() || joined(form.name, form.department) },
              }),
            ]
          : []),
        ...(onCreated
          ? withResource(onCreated, resourceId)
          : linkTo === undefined
            ? [event('focus-schedule-entity', { entityId: resourceId })]
            : []),
      ],
    }
  },
  'rename-resource': ({ db, translate }, { resourceId, name }) => {
    const resource = db.document && entityById(db.document, 'production/resource', resourceId)
    if (!db.document || !resource) return undefined
    // ownId tells the check which resource is being renamed; when one is created there is none to
    // pass.
    const problem = nameProblem(db.document, translate, { category: resource.category, name, ownId: resourceId })
    return problem
      ? { dispatch: [warn(problem)] }
      : { docOps: [setFields(resourceId, { content: { text: name.trim() } })] }
  },
  'change-resources-category': edits((document, { resourceIds, categoryId }, { read }) => {
    // An unknown category id yields no ops, so the resources keep the category they have.
    const category = read('resource-categories').find(({ id }) => id === categoryId)
    return category ? changeCategory(document, resourceIds, category) : []
  }),
  'confirm-delete-resources': ({ translate }, { resourceIds }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('resources.delete-question', 'Delete resource?'),
        info: [translate('resources.can-restore', 'You can restore it from Deleted Resources.')],
        okLabel: translate('resources.delete', 'Delete Resource'),
        okEvent: event('delete-resources', { resourceIds }),
      }),
    ],
  }),
  'delete-resources': edits((_document, { resourceIds }) => deleteResources(resourceIds)),
  'undelete-resources': edits((_document, { resourceIds }) => deleteResources(resourceIds, false)),
  'link-resource-to-all-sheets': edits((document, { resourceId }) => linkToAllSheets(document, resourceId)),
  'assign-resources-to-strip': edits((document, { resourceIds, stripId }) =>
    resourceIds.flatMap((resourceId) => linkResource(document, stripId, resourceId)),
  ),
  'create-main-set': ({ db, read, newId, translate }, { entityId, name, onCreated }) => {
    // Takes the first category of the set kind, as the caller passes only a name and no category.
    const category = read('resource-categories').find(({ kind }) => kind === 'tag/set')
    if (!db.document) return undefined
    // Tested ahead of the category and the general name check, so a blank name gets its own,
    // shorter toast.
    if (name.trim() === '')
      return { dispatch: [warn(translate('resources.set-name-missing', 'Set name is required'), 2000)] }
    if (!category) return { dispatch: [warn(translate('resources.no-set-category', 'Set category not found'))] }
    const problem = nameProblem(db.document, translate, { category: category.id, name })
    if (problem) return { dispatch: [warn(problem)] }
    // The entity may be found as a strip entry or, failing that, among the facts of the scenes.
    // Its present main set is handed to addMainSet, and is undefined if neither knows the entity.
    const former = read('strip-entry', entityId) ?? read('schedule-index')?.scenes.facts[entityId]
    const resourceId = newId()
    // The caller's follow-up event goes out before the toast and carries the id of the new set.
    return {
      docOps: addMainSet(db.document, entityId, { id: resourceId, name, category }, former?.mainSetId),
      dispatch: [
        ...withResource(onCreated, resourceId),
        event('add-toast', {
          kind: 'success',
          text: translate('resources.set-updated', 'Set Updated'),
          duration: 3000,
        }),
      ],
    }
  },
  'mark-unknown-always-available': edits((_document, _params, { read }) =>
    read('resources')
      .filter((resource) => !resource.deleted && availabilityStatus(resource) === 'unknown')
      .map(({ id }) => setFields(id, { status: 'always' })),
  ),
  'assign-resource-contact': edits((_document, { resourceId, contactId }) => [
    setFields(resourceId, { contact: contactId }),
  ]),
  'new-resource-contact': ({ db, translate }, { resourceId }) => {
    const resource = db.document && entityById(db.document, 'production/resource', resourceId)
    if (!resource) return undefined
    // The contact starts with the very text that 'hand-on-role' compares against, so the
    // description can be replaced later if the role passes to somebody else and nobody has
    // rewritten it.
    const description = roleText(translate, resource)
    return { dispatch: [event('add-resource-contact', { resourceId, fields: { description }, open: true })] }
  },
  'add-resource-contact': ({ read, newId }, { resourceId, fields, open }) => {
    const projectId = read('current-project-id')
    // Chosen before the contact exists, so that the success event can already carry it.
    const contactId = newId()
    // The resource gets its contact only in 'resource-contact-made', after creation has succeeded;
    // a failure leaves it without a link to a contact that doesn't exist. `open` travels along so
    // that the contact is opened afterwards, which 'new-resource-contact' asks for and
    // 'create-resource' doesn't.
    return projectId === undefined
      ? undefined
      : {
          dispatch: [
            event('create-project-contact', {
              projectId,
              id: contactId,
              fields,
              onSuccess: event('resource-contact-made', { resourceId, contactId, ...(open && { open }) }),
            }),
          ],
        }
  },
  'resource-contact-made': (_context, { resourceId, contactId, open }) => ({
    docOps: [setFields(resourceId, { contact: contactId })],
    dispatch: open ? [event('open-project-contact', { contactId })] : [],
  }),
})
