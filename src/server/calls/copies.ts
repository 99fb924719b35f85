/*
 * Publishes a branch draft: it is marked as shared, shares that this makes needless are ended, and
 * the people who can see it only from now on are notified. The script's followers then hear of the
 * change.
 */
import { id, record } from '#protocol/shape'
import { onDraft } from '../access'
import { call } from '../call'
import { scriptChanged } from '../news'
import { notify } from '../notifications'
import { createBranchCopy, endNeedlessShares } from '../scripts/branch-copies'
import { peopleOfDraft } from '../views'

export const copyCalls = [
  createBranchCopy,
  call('publish-branch', {
    params: record({ draftId: id }),
    right: onDraft('admin'),
    run(context, { draftId }, { draft, script }) {
      const { store } = context
      // Has to be read before the update, since the notification goes to the difference: if two
      // people saw the draft and five do now, three are told.
      const before = peopleOfDraft(store, draft, script)
      store.update('drafts', draftId, { shared: 1 })
      endNeedlessShares(context, draft, script)
      // `draft` is the row as it was before the update, so `shared` is set by hand here.
      const others = [...peopleOfDraft(store, { ...draft, shared: 1 }, script)].filter((person) => !before.has(person))
      notify(context, others, `published ${draftId}`, { kind: 'draft-published', draftId, data: {} })
      context.include(['draftInfo', draftId])
      scriptChanged(context, script)
    },
  }),
]
