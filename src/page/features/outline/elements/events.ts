import { paragraphById, paragraphPlainText } from '#domain/document'
import {
  addElementOps,
  deleteElementOps,
  describeElementOps,
  elementOrder,
  findElement,
  idOfNewElement,
  kindOfElement,
  renameCuesOps,
} from '#domain/outline'
import { keyText } from '#domain/paths'
import { defineEvents, dissoc, event, set, uiValue, undoToast, wroteLast } from '#page/core'
import { editAtHome, homeOf, isHome } from '#page/sync'

export const events = defineEvents({
  'name-story-element': ({ translate }, { kind, beatId }) => {
    const questions = {
      characters: translate('outline.new-character', 'New character'),
      storylines: translate('outline.new-storyline', 'New storyline'),
      locations: translate('outline.new-location', 'New location'),
    }
    return {
      dispatch: [
        event('open-prompt', {
          message: questions[kind],
          inputs: [{ label: translate('outline.element-name', 'Name'), valueKey: 'new-element-name' }],
          okLabel: translate('outline.add', 'Add'),
          okEvent: event('add-story-element', { kind, ...(beatId && { beatId }) }),
        }),
      ],
    }
  },
  'add-story-element': ({ db }, { kind, beatId }) => {
    const name = uiValue(db, 'new-element-name')?.trim()
    if (!name) return undefined
    if (beatId) return { dispatchAfter: [event('refer-to-element', { beatId, kind, name })] }
    return findElement(db, kind, name) ? undefined : { docOps: addElementOps(db, kind, { title: name }) }
  },
  'refer-to-element': ({ db, read }, { beatId, kind, name }) => {
    const known = findElement(db, kind, name) ?? read('bible-elements', kind).find(({ title }) => title?.text === name)
    if (known) return { dispatchAfter: [event('toggle-beat-reference', { beatId, targetId: known.id })] }
    const withId = idOfNewElement(db, kind, name)
    const key = keyText(['references', withId])
    return {
      docOps: [
        ...addElementOps(db, kind, { withId, title: name }),
        ['set-fields', { id: beatId, old: {}, new: { [key]: true } }],
      ],
    }
  },
  'open-story-element': ({ read }, { kind, name, elementId }) => {
    const element = elementId ? read('story-element', elementId) : undefined
    const of = element ? kindOfElement(element) : kind
    const title = element ? paragraphPlainText(element, 'title') : name
    const selected = of && title !== undefined ? { kind: of, name: title, id: element?.id } : undefined
    return {
      dbUpdates: [set(['ui', 'selectedElement'], selected)],
      dispatchAfter: selected ? [event('show-right-sidebar-tab', { tab: 'story-elements' })] : [],
    }
  },
  'show-element-on-board': ({ db }, { elementId }) => {
    const shown = db.ui.boardFilter?.elementId === elementId
    return {
      dbUpdates: [set(['ui', 'boardFilter'], shown ? undefined : { elementId })],
      dispatchAfter: shown ? [] : [event('show-view', { view: 'board' })],
    }
  },
  'describe-element': ({ db }, { kind, name, fields }) => ({ docOps: describeElementOps(db, kind, name, fields) }),
  'write-description': ({ db }, { kind, name }) => {
    const known = findElement(db, kind, name)
    return known
      ? { dispatchAfter: [event('focus-paragraph', { paragraphId: known.id, orderPath: elementOrder(kind) })] }
      : {
          docOps: addElementOps(db, kind, { title: name }),
          dispatchAfter: [event('write-description', { kind, name })],
        }
  },
  'set-character-gender': (_context, { name, gender }) => ({
    dispatchAfter: [event('describe-element', { kind: 'characters', name, fields: { gender } })],
  }),
  'delete-story-element': ({ db, translate }, { elementId }) => {
    const element = paragraphById(db, elementId)
    if (!element) return undefined
    const text = translate('elements.deleted', '%1 deleted', [paragraphPlainText(element, 'title').trim()])
    return {
      docOps: deleteElementOps(element),
      dispatchAfter: [event('open-story-element', {})],
      dispatch: [undoToast(translate, text)],
    }
  },
  'element-taken-away': ({ db, translate }) => {
    // With the words of whoever was writing there, it has come back.
    if (paragraphById(db, db.ui.selectedElement?.id)) return undefined
    const text = translate('elements.taken', 'Somebody has deleted %1.', [db.ui.selectedElement?.name ?? ''])
    return {
      dispatchAfter: [event('open-story-element', {}), event('add-toast', { kind: 'warn', text, duration: 5000 })],
    }
  },
  'settle-name': ({ db, read }, { elementId }) => {
    const element = paragraphById(db, elementId)
    const name = element && paragraphPlainText(element, 'title').trim()
    if (!name) return undefined
    const { settledName: before } = db.ui
    // Whoever only looked on while a colleague wrote the name leaves the cues to them.
    const isRenamed = before?.elementId === elementId && before.name !== name && wroteLast(db, elementId)
    const cuesFollow = isRenamed && kindOfElement(element) === 'characters' && !element.scriptName
    const docOps = cuesFollow ? renameCuesOps(db, before.name, name) : []
    const dbUpdates = [set(['ui', 'settledName'], { elementId, name })]
    if (!before || docOps.length === 0) return { dbUpdates }
    const lit = read('highlighted-characters')
    const keepsColor = lit.has(before.name.toLowerCase()) && !lit.has(name.toLowerCase())
    return {
      dbUpdates,
      dispatchBefore: [event('join-next-edit', { paragraphId: elementId })],
      docOps,
      dispatch: keepsColor ? [event('toggle-character-highlight', { name })] : [],
    }
  },
  'upload-entity-image': ({ db, read }, { entityId, file }) => {
    const scriptId = read('current-script-id')
    const home = homeOf(db)
    if (!file || !scriptId || !home) return undefined
    const onSuccess = event('entity-image-uploaded', { entityId, home })
    return {
      dbUpdates: [set(['ui', 'comingImages', entityId], true)],
      dispatch: [
        event('upload-to-script', {
          scriptId,
          purpose: 'element',
          file,
          onSuccess,
          onFailure: event('entity-image-failed', { entityId }),
        }),
      ],
    }
  },
  'entity-image-failed': ({ translate }, { entityId, error }) => ({
    dbUpdates: [dissoc(['ui', 'comingImages'], entityId)],
    dispatch: [
      event('add-toast', {
        kind: 'error',
        text: error?.message ?? translate('image.failed', "The image couldn't be uploaded."),
      }),
    ],
  }),
  'entity-image-uploaded': (context, { entityId, home, response }) => {
    const { db } = context
    // What was left a moment ago is still known.
    const element = isHome(context, home)
      ? paragraphById(db, entityId)
      : db.drafts?.[home.topic[1] ?? '']?.document?.paragraphs[entityId]
    const dbUpdates = [dissoc(['ui', 'comingImages'], entityId)]
    if (!element || !response) return { dbUpdates }
    const { images, imageKey } = element
    const next = { images: [...(images ?? []), response.imageKey], imageKey: imageKey ?? response.imageKey }
    return {
      ...editAtHome(context, home, [['set-fields', { id: entityId, old: { images, imageKey }, new: next }]]),
      dbUpdates,
    }
  },
  'set-main-image': ({ db }, { entityId, imageId }) => ({
    docOps: [
      [
        'set-fields',
        { id: entityId, old: { imageKey: paragraphById(db, entityId)?.imageKey }, new: { imageKey: imageId } },
      ],
    ],
  }),
  'remove-image': ({ db }, { entityId, imageId }) => {
    const { images = [], imageKey } = paragraphById(db, entityId) ?? {}
    const left = images.filter((key) => key !== imageId)
    const next = { images: left.length > 0 ? left : undefined, imageKey: imageKey === imageId ? left[0] : imageKey }
    return { docOps: [['set-fields', { id: entityId, old: { images, imageKey }, new: next }]] }
  },
})
