import { effectiveMembership, roleAtLeast } from '#domain/roles'
import { at, defineSubscriptions } from '#page/core'

/** Topics that show a draft as it is now; all others show what was, and nobody changes that. */
const editable: ReadonlySet<string> = new Set(['drafts', 'merge'])

export const subscriptions = defineSubscriptions({
  memberships: () => at('memberships'),
  'script-role': (scriptId, draftId) => (subscribe) => {
    const accountId = subscribe('current-account')?.id
    const script = subscribe('known-script', scriptId)
    if (accountId === undefined || !script) return undefined
    if (script.ownerId === accountId) return 'owner'
    const own = Object.values(subscribe('memberships') ?? {})
      .filter((membership) => membership?.accountId === accountId)
      .filter((membership) => membership !== undefined)
      .map((membership) => ({ projectId: undefined, scriptId: undefined, draftId: undefined, ...membership }))
      .filter(
        (membership) =>
          membership.scriptId === scriptId ||
          (membership.projectId !== undefined && membership.projectId === script.projectId) ||
          (membership.draftId !== undefined && script.draftIds.includes(membership.draftId)),
      )
    return effectiveMembership(own, draftId === undefined ? 'script' : 'draft', draftId)?.role
  },
  'topic-role': () => (subscribe) => {
    const scriptId = subscribe('current-script-id')
    const [kind, draftId] = subscribe('topic')
    if (scriptId === undefined) return undefined
    return subscribe('script-role', scriptId, editable.has(kind) ? draftId : undefined)
  },
  'can-edit-topic?': () => (subscribe) =>
    editable.has(subscribe('topic')[0]) && roleAtLeast(subscribe('topic-role'), 'author'),
  'script-editor-role?': () => (subscribe) => roleAtLeast(subscribe('topic-role'), 'author'),
  'can-branch?': () => (subscribe) => {
    const [kind, draftId] = subscribe('topic')
    // Guests make nothing of their own.
    if (subscribe('current-account')?.guest) return false
    return kind === 'drafts' && draftId === subscribe('current-script')?.mainDraftId && subscribe('can-edit-topic?')
  },
})
