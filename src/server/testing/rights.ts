/*
 * Holds three tables, for calls, queries and HTTP addresses, that pair each name with the right it
 * needs and with parameters to try it with. The parameters are functions of a `World`, which adds
 * the ids of further things to the people and works of `./people`. Small helpers turn the world
 * into fragments such as a draft id or a topic, and rows spread these and add their own fields.
 * The rows of `callRows` share one world and change it, so their order matters. Ids that must be
 * new are made at the moment of asking.
 */
import { newId } from '#domain/ids'
import { defaultLayout, layoutText } from '#domain/reports/call-sheet'
import type { Role } from '#domain/roles'
import type { Id } from '#protocol'
import type { TestClient } from './client'
import { type People, password, type Works } from './people'

// Who may do what, for everything that can be asked of the server. A new call, query or address needs a row here:
// the walk tries each as everybody who may not, then as the weakest one who may.

/**
 * A role on what the call names; `reached`: at least a share in one draft; `own`: only whose it is; `session`: only whose
 * session it is or was; `token`: whoever knows the secret in the address.
 */
export type Right = Role | 'reached' | 'own' | 'session' | 'unlocked' | 'account' | 'staff' | 'token' | 'anyone'

/**
 * One line of a table. Without `ask` there is nothing to pass but the name, and without `answer` a
 * success is expected. A row with an `answer` still tells the right apart, as long as those
 * without the right hear something else or are turned away earlier. The flags narrow the circle
 * further: `opens` leaves out archived drafts, and `forProject` leaves out the `helper` of the
 * world, who writes the script but only reads its project.
 */
export interface Row {
  right: Right
  /** Parameters of a call, arguments of a query, or address and body of a request. */
  ask?: (world: World) => unknown
  /** What somebody with the right is told, where these parameters do not lead to a success. */
  answer?: string
  /** Needs a window that is connected. */
  socket?: true
  /** Opens a draft or writes in it, which nobody does in one that is archived. */
  opens?: true
  /** Is done in the name of the project: whoever only writes one of its scripts may not. */
  forProject?: true
  /**
   * A function, so that each try gets a `File` of its own. It travels beside the parameters of
   * `ask`, as the third argument of `TestClient.request` does.
   */
  file?: () => File
}

/**
 * Whatever the rows name has to exist before they are asked, apart from ids that they make up
 * themselves. A field added here needs to be filled wherever a world is built.
 */
export interface World extends People, Works {
  /**
   * The other side of the merge rows, later published and then archived. It is a different draft
   * from `copyId`, which is shared with `draftOnly` alone.
   */
  sharedCopyId: Id
  /**
   * Archived, moved into the project and finally deleted, so that `scriptId` survives these rows
   * and stays usable for the others.
   */
  spareScriptId: Id
  folderId: Id
  commentId: string
  /**
   * Set on a comment, renamed and then deleted, in this order.
   */
  commentTagId: Id
  reviewId: Id
  /**
   * Goes out as `shareToken` to start a review, and is the only argument of the query
   * "reviews-pre".
   */
  reviewToken: string
  /** That somebody else asked the owner for. */
  ownReviewId: Id
  keyId: Id
  contactId: Id
  /**
   * Renamed and archived early in `callRows`. The later rows that add it to a team and take it
   * away again therefore meet an archived template.
   */
  templateId: Id
  callSheetTemplateId: Id
  groupId: Id
  organizationId: Id
  /** The owner teaches it. */
  classroomId: Id
  /**
   * Belongs to the teacher's side: members are added to it and removed. The student's side has
   * `takenAssignmentId`.
   */
  assignmentId: Id
  /**
   * Names a membership in the assignment and not an account. It is made a teacher first and
   * removed afterwards.
   */
  assignmentMemberId: Id
  /** The owner is a student there, and has begun. */
  takenAssignmentId: Id
  assignmentWorkId: Id
  /**
   * The script that the owner hands in for `takenAssignmentId`.
   */
  homeworkId: Id
  /** A team of that organization. */
  teamId: Id
  distributionId: Id
  /**
   * Sent again and then revoked by an admin, whereas `ownInvitationId` is rejected by the person
   * it was meant for.
   */
  invitationId: Id
  /**
   * The secret of an invitation link. It serves to accept, to open a guest session and to look the
   * invitation up.
   */
  openToken: string
  ownInvitationId: Id
  /**
   * What an admin recolours, gives another role and revokes. `ownMembershipId` is kept apart,
   * because its holder leaves it without help, and a revoked one could not be left any more.
   */
  membershipId: Id
  ownMembershipId: Id
  sessionId: Id
  newcomer: TestClient
  /** Writes the script, and only reads the project that it belongs to. */
  helper: TestClient
  /** Has opened the sensitive settings. */
  unlocked: TestClient
}

const dot = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)
/**
 * Copies the bytes into a plain array and wraps them in a new `File` at each call.
 */
const picture = () => new File([new Uint8Array(dot)], 'dot.png')
const text = () => new File(['Hello.'], 'hello.txt')
/**
 * The address of a draft as the live calls expect it: a kind and an id, here "drafts" and the id.
 * The plain `draft` helper gives the same id as `draftId`, for calls that take no topic.
 */
const topic = ({ draftId }: World) => ({ topic: ['drafts', draftId] })
/**
 * A merge is addressed by the id of the copy, not by that of the main draft.
 */
const merge = ({ sharedCopyId }: World) => ({ topic: ['merge', sharedCopyId] })
/**
 * Asks for `Works` only, so that `callSheet` can be used before a whole world exists.
 */
const script = ({ scriptId }: Works) => ({ scriptId })
const draft = ({ draftId }: World) => ({ draftId })
const project = ({ projectId }: World) => ({ projectId })
const team = ({ teamId }: World) => ({ teamId })
/**
 * The address that "add-members" puts into the team. The rows after it that invite again, make an
 * admin or remove use the same one, so "add-members" has to stay first and "remove-member" last.
 */
const pupil = ({ teamId }: World) => ({ teamId, email: 'pupil@example.com' })
/**
 * Points at the account of the `author`, so rows that move, release or delete an account never aim
 * at the owner who asks.
 */
const teamAccount = ({ teamId, author }: World) => ({ teamId, accountId: author.accountId })
const organization = ({ organizationId }: World) => ({ organizationId })
const none = () => ({})
/**
 * One edit as a pair of name and parameters: it inserts "x" at position 0 of the first paragraph.
 * At position 0 it fits whatever the paragraph holds, even nothing.
 */
const typed = ({ paragraphId }: World) => ['change-content', { id: paragraphId, textOps: [{ pos: 0, insert: 'x' }] }]
/**
 * Unlike the private copy that `gather` makes, this one is open to everyone in the project, with
 * `everyone` set and nobody invited by name.
 */
export const copy = (world: World) => ({
  ...draft(world),
  name: 'Copy',
  invitees: [],
  everyone: true,
  leaveMyselfOut: false,
  includeComments: false,
  markChanges: false,
  boardView: false,
})

/**
 * Contains no template id. The rows add a new one each time, since both creating and saving want
 * the id from the asker.
 */
export const callSheet = (world: Works) => ({
  ...script(world),
  title: 'Tide days',
  layoutText: layoutText(defaultLayout),
})

/**
 * The id is made by the asker and is new at each call, so trying the row as several people never
 * sends the same comment twice.
 */
export const comment = (world: World) => ({
  ...topic(world),
  id: newId(),
  content: { text: 'Does she look up?' },
  visibility: 'public',
})

/**
 * Draft and snapshot have to belong together, as they do in what `gather` returns. `as const`
 * keeps values such as "link" as literal types, where a plain object would widen them to `string`.
 */
export const reviewRequest = ({ draftId, snapshotId }: Pick<World, 'draftId' | 'snapshotId'>) =>
  ({
    draftId,
    snapshotId,
    full: true,
    outline: false,
    context: 'Be rude.',
    shareMethod: 'link',
    name: 'Second draft',
    watermark: false,
  }) as const

/** In the order in which those who may do them: what takes something away comes last. */
export const callRows: Record<string, Row> = {
  'save-user-settings': { right: 'account', ask: () => ({ changes: [[['wordCount'], true]] }) },
  'update-email-preferences': { right: 'account', ask: () => ({ changes: { newsletter: false } }) },
  'turn-off-all-newsletters': { right: 'account', ask: none },
  'create-login-token': { right: 'account', ask: none },
  'lock-settings': { right: 'account', ask: none },
  'read-import': { right: 'account', ask: () => ({ edition: 'velmorapro' }), file: text },
  'track-event': { right: 'anyone', ask: () => ({ name: 'x' }) },
  'provoke-failure': { right: 'staff', ask: none },
  'request-password-reset': { right: 'anyone', ask: () => ({ email: 'nobody@example.com' }) },
  'resend-confirmation': { right: 'account', ask: none },
  'request-two-factor-reset': { right: 'account', ask: none },
  'confirm-email': { right: 'anyone', ask: () => ({ token: 'no-such-words-here' }) },
  'create-template': { right: 'account', ask: () => ({ name: 'x', kind: 'notes' }) },
  'rename-template': { right: 'own', ask: ({ templateId }) => ({ templateId, name: 'y' }) },
  'archive-template': { right: 'own', ask: ({ templateId }) => ({ templateId }) },

  'open-draft': { right: 'readonly', opens: true, ask: (world) => ({ ...topic(world), requestId: newId() }) },
  'resume-topic': {
    right: 'readonly',
    opens: true,
    socket: true,
    // The version that the window claims to have. It is a fixed number, read once when the world
    // was made, and does not follow later edits.
    ask: (world) => ({ ...topic(world), baseId: world.baseId }),
  },
  'find-lost-versions': { right: 'account', ask: () => ({ versions: [1] }) },
  'watch-topic': { right: 'readonly', socket: true, ask: topic },
  'unwatch-topic': { right: 'account', socket: true, ask: topic },
  'selection-broadcast': {
    right: 'account',
    socket: true,
    // An empty selection, in other words a caret before the first letter. `orderPath` names the
    // list in which the paragraph stands, the same `document.order` whose first entry became
    // `paragraphId`.
    ask: (world) => ({
      ...topic(world),
      selection: { paragraphId: world.paragraphId, orderPath: ['document', 'order'], offset: 0, length: 0 },
    }),
  },
  'leave-topic': { right: 'account', socket: true, ask: topic },
  'ops-message': {
    right: 'author',
    opens: true,
    socket: true,
    // Here `ops` is a list of groups, each of them a list of edits, hence one more pair of
    // brackets than in "apply-ops".
    ask: (world) => ({ ...topic(world), id: newId(), baseId: world.baseId, ops: [[typed(world)]] }),
  },
  'apply-ops': {
    right: 'author',
    opens: true,
    // One flat list of edits, without a message id. It names the same `baseId` as the row before,
    // although that row may have written to the draft in the meantime.
    ask: (world) => ({ ...topic(world), baseId: world.baseId, ops: [typed(world)] }),
  },
  'fork-request': { right: 'author', ask: (world) => ({ ...topic(world), syncSession: {}, draft: {} }) },

  'take-snapshot': { right: 'author', ask: (world) => ({ ...topic(world), requestId: newId() }) },
  'save-snapshot': { right: 'author', ask: draft },
  'set-tracking-base': { right: 'author', ask: draft },
  'reset-to-snapshot': {
    right: 'author',
    opens: true,
    // The snapshot was saved from this very draft.
    ask: (world) => ({ ...topic(world), snapshotId: world.snapshotId, requestId: newId() }),
  },
  'tracking-changed': { right: 'author', socket: true, ask: topic },
  'hide-changes': { right: 'author', ask: ({ draftId, snapshotId }) => ({ draftId, snapshotId }) },
  'load-edit-history': { right: 'readonly', ask: ({ draftId, snapshotId }) => ({ draftId, snapshotId }) },
  'update-draft-settings': {
    right: 'author',
    // Changes are pairs of a path and a value, and the path is itself a list. This single change
    // sets `introPages` under `page` to 1.
    ask: (world) => ({ ...draft(world), changes: [[['page', 'introPages'], 1]] }),
  },
  'rename-draft': { right: 'author', ask: (world) => ({ ...draft(world), name: 'x' }) },
  'find-exported-version': { right: 'readonly', ask: (world) => ({ ...draft(world), text: '<FinalDraft/>' }) },
  'file-exported': { right: 'readonly', ask: (world) => ({ ...draft(world), fileName: 'x.fountain' }) },
  'create-branch-copy': { right: 'author', ask: copy },
  'merge-compare': { right: 'readonly', ask: (world) => ({ ...merge(world), mergeId: world.sharedCopyId }) },
  'merge-decisions': { right: 'author', opens: true, ask: (world) => ({ ...merge(world), decisions: [] }) },
  'merge-apply': {
    right: 'author',
    opens: true,
    // Both change ids are 0 and do not match the present state of the drafts, so even somebody who
    // may merge hears "outdated". Nothing is merged, and the copy is still there for the rows that
    // publish and archive it.
    ask: (world) => ({
      ...topic(world),
      mergeId: world.sharedCopyId,
      copyChangeId: 0,
      mainChangeId: 0,
      resolution: { conflict: 'keep', other: 'keep' },
    }),
    answer: 'outdated',
  },
  'publish-branch': { right: 'admin', ask: ({ sharedCopyId }) => ({ draftId: sharedCopyId }) },
  'set-draft-archived': { right: 'author', ask: ({ sharedCopyId }) => ({ draftId: sharedCopyId, archived: true }) },

  'upload-paragraph-images': { right: 'author', opens: true, ask: (world) => ({ ...topic(world), paragraphs: [] }) },
  'upload-image': { right: 'author', ask: (world) => ({ ...script(world), purpose: 'shot' }), file: picture },
  'mark-writing-month-document': { right: 'author', ask: script },
  'update-script': {
    right: 'author',
    // A path with one step still needs its own brackets: `['logline']` is the path and the
    // sentence its value.
    ask: (world) => ({ ...script(world), changes: [[['logline'], 'Nobody leaves the island.']] }),
  },
  'add-script-tag': { right: 'author', ask: (world) => ({ ...script(world), tag: 'x' }) },
  'remove-script-tag': { right: 'author', ask: (world) => ({ ...script(world), tag: 'x' }) },
  'update-document-status': { right: 'author', ask: script },
  'save-export-preset': { right: 'author', ask: (world) => ({ ...script(world), name: 'x', options: {} }) },

  'create-draft-comment': { right: 'comment', ask: comment },
  'create-version-comment': {
    right: 'comment',
    // `topic` comes after the spread and so replaces the draft topic that `comment` put there. A
    // snapshot topic carries the draft as its third part.
    ask: (world) => ({ ...comment(world), topic: ['snapshots', world.snapshotId, world.draftId] }),
  },
  'create-entity-comment': {
    right: 'comment',
    // Same shape as for a snapshot, with the review in second place and the draft in third.
    ask: (world) => ({ ...comment(world), topic: ['reviews', world.reviewId, world.draftId] }),
  },
  'set-comment-resolved': { right: 'comment', ask: ({ commentId }) => ({ commentId, resolved: true }) },
  'add-comment-reaction': { right: 'comment', ask: ({ commentId }) => ({ commentId, reaction: '👍', on: true }) },
  'edit-chat-description': { right: 'comment', ask: ({ commentId }) => ({ commentId, description: 'x' }) },
  'chat-typing': { right: 'comment', socket: true, ask: (world) => ({ ...topic(world), chatId: 'x' }) },
  'create-comment-tag': { right: 'comment', ask: (world) => ({ ...draft(world), name: 'x' }) },
  'set-comment-tag': {
    right: 'comment',
    // The call knows the tag as `tagId`, while the world names it `commentTagId` to keep it apart
    // from script and breakdown tags. It must still exist here, so "delete-tag" comes later.
    ask: ({ commentId, commentTagId }) => ({ commentId, tagId: commentTagId, on: true }),
  },
  'rename-comment-tag': {
    right: 'comment',
    // Still the tag of the world; the next row deletes it.
    ask: ({ commentTagId }) => ({ tagId: commentTagId, changes: { name: 'y' } }),
  },
  'delete-tag': { right: 'comment', ask: ({ commentTagId }) => ({ tagId: commentTagId }) },
  'mark-comments-read': { right: 'account', ask: ({ commentId }) => ({ commentIds: [commentId] }) },
  'edit-comment': { right: 'own', ask: ({ commentId }) => ({ commentId, content: { text: 'x' } }) },
  'set-comment-visibility': { right: 'own', ask: ({ commentId }) => ({ commentId, visibility: 'public' }) },
  'delete-comment': { right: 'own', ask: ({ commentId }) => ({ commentId }) },

  'create-review-request': { right: 'author', ask: reviewRequest },
  'start-review': { right: 'account', ask: ({ reviewToken }) => ({ shareToken: reviewToken }) },
  'hide-review-request': { right: 'own', ask: ({ ownReviewId }) => ({ reviewId: ownReviewId }) },
  'conclude-review': { right: 'own', ask: ({ ownReviewId }) => ({ reviewId: ownReviewId, conclusion: 'Good.' }) },
  'archive-review': { right: 'admin', ask: ({ reviewId }) => ({ reviewId }) },
  'update-notifications': { right: 'account', ask: () => ({ ids: [newId()], changes: { seen: true } }) },

  'create-folder': { right: 'author', ask: (world) => ({ ...project(world), name: 'New' }) },
  'rename-folder': { right: 'author', ask: ({ folderId }) => ({ folderId, name: 'Renamed' }) },
  'move-folder': { right: 'author', ask: ({ folderId }) => ({ folderId }) },
  'move-script-to-folder': { right: 'author', ask: ({ scriptId, folderId }) => ({ scriptId, folderId }) },
  'delete-folder': { right: 'author', ask: ({ folderId }) => ({ folderId }) },

  'create-assignment': {
    right: 'own',
    // Nobody is invited, so the new assignment begins without members. The class is the one that
    // the owner teaches, and that is what makes this an `own` right.
    ask: ({ classroomId }) => ({ title: 'x', classroomId, emails: [], accountIds: [] }),
  },
  'add-assignment-members': {
    right: 'own',
    // The row expects a success although "x" is not a full address.
    ask: ({ assignmentId }) => ({ assignmentId, emails: ['x'], accountIds: [] }),
  },
  'rename-assignment': { right: 'own', ask: ({ assignmentId }) => ({ assignmentId, title: 'x' }) },
  'set-assignment-teacher': {
    right: 'own',
    // Has to run while the member is still there, because the next row removes the same one.
    ask: ({ assignmentId, assignmentMemberId: memberId }) => ({ assignmentId, memberId, teacher: true }),
  },
  'remove-assignment-members': {
    right: 'own',
    // Takes a list, even for one member.
    ask: ({ assignmentId, assignmentMemberId }) => ({ assignmentId, memberIds: [assignmentMemberId] }),
  },
  'start-assignment': { right: 'own', ask: ({ takenAssignmentId: assignmentId }) => ({ assignmentId }) },
  'submit-assignment-work': {
    right: 'own',
    // The world's names are changed to those of the call: the taken assignment becomes
    // `assignmentId` and the homework becomes `scriptId`.
    ask: ({ takenAssignmentId: assignmentId, homeworkId: scriptId }) => ({ assignmentId, scriptId }),
  },
  'remove-assignment-work': {
    right: 'own',
    // Removes the work by its own id, not by that of the script. With `removeTeacher` false the
    // teacher is left as is.
    ask: ({ takenAssignmentId: assignmentId, assignmentWorkId: workId }) => ({
      assignmentId,
      workId,
      removeTeacher: false,
    }),
  },

  'create-project': { right: 'account', ask: () => ({ name: 'x' }) },
  'transfer-project': {
    right: 'owner',
    // No later row may rely on the project having no team. Those that follow still name the same
    // project, and some of them, like "change-project-export-settings", need its owner again.
    ask: (world) => ({ ...project(world), teamId: world.teamId }),
  },
  'rename-project': { right: 'admin', ask: (world) => ({ ...project(world), name: 'x' }) },
  'save-slugline-rule': {
    right: 'author',
    // The rule id is new and a success is expected, so saving does not require a rule that exists.
    // The row after it deletes yet another new id, also with success.
    ask: ({ scriptId }) => ({ scriptId, ruleId: newId(), changes: { color: '#fffbaf' } }),
  },
  'delete-slugline-rule': { right: 'author', ask: ({ scriptId }) => ({ scriptId, ruleId: newId() }) },
  'reset-slugline-rules': { right: 'author', ask: ({ scriptId }) => ({ scriptId }) },
  'add-breakdown-tag': {
    right: 'author',
    // The asker makes the whole tag, with its id and its time of creation. That id is not kept, so
    // no other row can refer to this tag.
    ask: ({ scriptId }) => ({ scriptId, tag: { id: newId(), label: 'x', color: 'red', createdAt: 1 } }),
  },
  'edit-breakdown-tag': {
    right: 'author',
    // A new id that no tag has, hence "not-found". The empty `changes` play no part in that.
    ask: ({ scriptId }) => ({ scriptId, tagId: newId(), changes: {} }),
    answer: 'not-found',
  },
  'merge-name': { right: 'author', ask: (world) => ({ ...project(world), tagId: newId(), name: 'x' }) },
  'set-paper-language': { right: 'author', ask: (world) => ({ ...project(world), language: 'fr' }) },
  'skip-merge-suggestions': { right: 'author', ask: (world) => ({ ...project(world), skip: true }) },
  'change-project-export-settings': {
    right: 'owner',
    // Needs the owner, while renaming the project is open to an admin. An admin therefore belongs
    // to those who must be refused here.
    ask: (world) => ({ ...project(world), settings: { enforceWatermark: false } }),
  },
  'enable-audit-log': { right: 'admin', ask: project },
  'audio-request': {
    right: 'readonly',
    socket: true,
    // With an empty list of paragraphs there is nothing to speak, so the row can expect a success
    // without any recording being made.
    ask: (world) => ({ ...topic(world), provider: 'eleven-labs', paragraphIds: [] }),
  },
  'voice-library-request': { right: 'account', ask: none },
  'generate-ai-alternate': {
    right: 'author',
    opens: true,
    // The paragraph id is new and stands nowhere in the draft. Somebody with the right gets as far
    // as "invalid", and no text is generated.
    ask: (world) => ({ ...topic(world), paragraphId: newId(), sessionKey: newId(), presetId: 'formal' }),
    answer: 'invalid',
  },
  'ai-task-command': {
    right: 'author',
    opens: true,
    // The command itself has a proper text, and the expected refusal is "not-available" and not
    // "invalid" as in the row before.
    ask: (world) => ({ ...topic(world), command: { text: 'Who is she?' } }),
    answer: 'not-available',
  },
  'auto-tag': { right: 'author', opens: true, ask: topic, answer: 'not-available' },
  'write-scene-synopsis': {
    right: 'author',
    opens: true,
    // No scene has this id, so nothing is written into the draft.
    ask: (world) => ({ ...topic(world), sceneId: newId() }),
    answer: 'invalid',
  },
  'auto-translate-scene': {
    right: 'author',
    opens: true,
    // Scene and language are both unknown ids; either would be enough to make the request
    // meaningless.
    ask: (world) => ({ ...topic(world), sceneId: newId(), languageId: newId() }),
    answer: 'invalid',
  },
  'edit-left-paragraph': {
    right: 'author',
    opens: true,
    // The check is a real word, but the paragraph is not in the draft.
    ask: (world) => ({ ...topic(world), paragraphId: newId(), checks: ['filler'] }),
    answer: 'invalid',
  },
  'finish-live-edits': { right: 'author', opens: true, ask: topic },
  'ask-outline-question': {
    right: 'author',
    opens: true,
    ask: (world) => ({ ...topic(world), question: { text: 'What happens?' } }),
    answer: 'not-available',
  },
  'generate-paragraph-image': {
    right: 'author',
    opens: true,
    // The paragraph is as unknown as in "generate-ai-alternate", yet the answer here is
    // "not-available". Keep the two apart when changing the order of the server's checks.
    ask: (world) => ({ ...topic(world), paragraphId: newId() }),
    answer: 'not-available',
  },
  'video-request': {
    right: 'author',
    opens: true,
    // Neither the paragraph nor the note exists.
    ask: (world) => ({ ...topic(world), paragraphId: newId(), noteId: newId() }),
    answer: 'invalid',
  },
  'stop-ai-run': { right: 'author', opens: true, ask: (world) => ({ ...topic(world), kind: 'tagging' }) },
  'stop-ai-task': { right: 'author', opens: true, ask: (world) => ({ ...topic(world), taskId: newId() }) },
  'stop-assistant': { right: 'account', ask: () => ({ key: newId() }) },
  'fetch-recording': { right: 'account', ask: () => ({ exportId: newId() }), answer: 'not-found' },
  'delete-recording': { right: 'account', ask: () => ({ exportId: newId() }), answer: 'not-found' },
  'read-through-request': {
    right: 'author',
    socket: true,
    // Empty like "audio-request", but this one needs an author, where listening to single
    // paragraphs is open to a reader.
    ask: (world) => ({ ...topic(world), provider: 'eleven-labs', pause: 250, paragraphIds: [] }),
  },
  'stop-export': { right: 'author', ask: ({ draftId }) => ({ draftId }) },
  'refresh-export-status': { right: 'readonly', ask: ({ draftId }) => ({ draftId }) },
  'create-schedule': { right: 'author', ask: project },
  'publish-script-version': {
    right: 'author',
    // The day comes from the asker as text, so the row gives the same result whenever it runs.
    // `board` says with its `kind` that no board goes along.
    ask: ({ draftId, snapshotId }) => ({
      draftId,
      snapshotId,
      description: 'Production draft',
      board: { kind: 'none' },
      today: '2026-05-04',
      archivedSuffix: '',
    }),
  },
  'set-default-template': { right: 'admin', ask: project },
  'add-status': { right: 'author', ask: (world) => ({ ...project(world), kind: 'beat', key: 'x', label: 'x' }) },
  'update-status': { right: 'author', ask: (world) => ({ ...script(world), kind: 'beat', key: 'done', label: 'x' }) },
  'reorder-statuses': { right: 'author', ask: (world) => ({ ...project(world), kind: 'beat', order: ['done'] }) },
  'delete-status': { right: 'author', ask: (world) => ({ ...script(world), kind: 'beat', key: 'in-progress' }) },
  'create-api-key': { right: 'admin', ask: project },
  'upload-attachment': {
    right: 'author',
    ask: script,
    // Made inside a function like `picture` and `text`, though no other row uses it.
    file: () => new File(['tides'], 'tides.csv'),
  },
  'day-forecast': { right: 'account', ask: () => ({ lat: 38.72, lng: -9.14, date: '2026-05-04' }) },
  'address-search': { right: 'account', ask: () => ({ query: 'Lisbon' }) },
  'resource-split-request': {
    right: 'author',
    opens: true,
    answer: 'invalid',
    // Resource and board are both called "x", which no id of the world is, and no strips are
    // named, so there is nothing to split and the answer is "invalid".
    ask: (world) => ({ ...topic(world), resourceId: 'x', boardId: 'x', stripIds: [], name: 'x', requestId: newId() }),
  },
  'create-project-contact': { right: 'author', ask: (world) => ({ ...project(world), name: 'Ines' }) },
  'update-project-contact': { right: 'author', ask: ({ contactId }) => ({ contactId, changes: { name: 'Ines' } }) },
  'delete-project-contact': { right: 'author', ask: (world) => ({ ...project(world), contactId: newId() }) },
  'create-distribution-group': { right: 'author', ask: (world) => ({ ...project(world), name: 'Crew' }) },
  'rename-distribution-group': { right: 'author', ask: ({ groupId }) => ({ groupId, name: 'Crew' }) },
  'add-group-member': { right: 'author', ask: ({ groupId }) => ({ groupId, name: 'Ines', email: 'ines@example.com' }) },
  'remove-group-member': { right: 'author', ask: ({ groupId }) => ({ groupId, memberId: newId() }) },
  'delete-distribution-group': { right: 'author', ask: (world) => ({ ...project(world), groupId: newId() }) },
  'create-distribution': {
    right: 'author',
    forProject: true,
    // Names only a draft, which the `helper` may write. `forProject` is what marks that this is
    // not enough.
    ask: (world) => ({ ...draft(world), kind: 'script', title: 'Blue' }),
  },
  'send-distribution-again': {
    right: 'author',
    forProject: true,
    // An exception among the answers: even somebody with the right is told "forbidden" for this
    // distribution. A test that took this word alone as proof of a missing right would be misled
    // here.
    ask: ({ distributionId }) => ({ distributionId, emails: [] }),
    answer: 'forbidden',
  },
  'send-distribution': {
    right: 'author',
    forProject: true,
    // Without recipients the request is "invalid" and no mail goes out. The distribution remains
    // for the row that deletes it.
    ask: ({ distributionId }) => ({ distributionId, subject: '', message: '', recipients: [] }),
    answer: 'invalid',
  },
  'delete-distribution': { right: 'author', forProject: true, ask: ({ distributionId }) => ({ distributionId }) },
  'create-call-sheet-template': { right: 'author', ask: (world) => ({ ...callSheet(world), templateId: newId() }) },
  'save-call-sheet-template': {
    right: 'author',
    // Two different new ids: `templateId` stands for the template that was edited, and `ownId` for
    // the one to save under. Neither exists beforehand.
    ask: (world) => ({ ...callSheet(world), templateId: newId(), ownId: newId(), baseText: '' }),
  },
  'rename-call-sheet-template': {
    right: 'author',
    // Needs a template that exists, so it takes the one of the world. The row that deletes uses a
    // new id instead and leaves this one in place for the query "call-sheet-templates".
    ask: ({ scriptId, callSheetTemplateId }) => ({ scriptId, templateId: callSheetTemplateId, title: 'x' }),
  },
  'delete-call-sheet-template': { right: 'author', ask: (world) => ({ ...script(world), templateId: newId() }) },
  'save-api-key-label': { right: 'admin', ask: ({ keyId }) => ({ keyId, label: 'x' }) },
  'revoke-api-key': { right: 'admin', ask: ({ keyId }) => ({ keyId }) },

  'send-invitations': { right: 'admin', ask: (world) => ({ ...project(world), role: 'readonly', link: {} }) },
  'accept-invitation': { right: 'account', ask: ({ openToken }) => ({ token: openToken }) },
  'open-guest-session': { right: 'token', ask: ({ openToken }) => ({ token: openToken }), answer: 'account-needed' },
  'send-invite-again': { right: 'admin', ask: ({ invitationId }) => ({ invitationId }) },
  'revoke-invite': { right: 'admin', ask: ({ invitationId }) => ({ invitationId }) },
  'reject-invitation': { right: 'own', ask: ({ ownInvitationId }) => ({ invitationId: ownInvitationId }) },
  'change-collaborator-color': { right: 'admin', ask: ({ membershipId }) => ({ membershipId, color: 'red' }) },
  'change-collaborator-role': { right: 'admin', ask: ({ membershipId }) => ({ membershipId, role: 'comment' }) },
  'revoke-membership': { right: 'admin', ask: ({ membershipId }) => ({ membershipId }) },
  'leave-membership': { right: 'own', ask: ({ ownMembershipId }) => ({ membershipId: ownMembershipId }) },

  'set-script-archived': { right: 'admin', ask: ({ spareScriptId }) => ({ scriptId: spareScriptId, archived: true }) },
  'move-script': { right: 'admin', ask: ({ spareScriptId, projectId }) => ({ scriptId: spareScriptId, projectId }) },
  'delete-script': { right: 'owner', ask: ({ spareScriptId }) => ({ scriptId: spareScriptId }) },
  'set-project-archived': { right: 'admin', ask: (world) => ({ ...project(world), archived: true }) },
  'delete-project': { right: 'admin', ask: project },

  'add-members': { right: 'own', ask: ({ teamId }) => ({ teamId, emails: ['pupil@example.com'] }) },
  're-invite-member': { right: 'own', ask: pupil, answer: 'too-many-tries' },
  'reinvite-team': { right: 'own', ask: team },
  'send-password-reset': { right: 'own', ask: pupil, answer: 'not-found' },
  'set-team-admin': { right: 'own', ask: (world) => ({ ...pupil(world), admin: true }) },
  'remove-member': { right: 'own', ask: pupil },
  'add-team-template': { right: 'own', ask: ({ teamId, templateId }) => ({ teamId, templateId }), answer: 'not-found' },
  'remove-team-template': { right: 'own', ask: ({ teamId, templateId }) => ({ teamId, templateId }) },
  'move-account': {
    right: 'own',
    // The target is the same team that the account is named with. The row expects "not-found", so
    // the author stays where they are and the next rows can name the same pair.
    ask: (world) => ({ ...teamAccount(world), targetTeamId: world.teamId }),
    answer: 'not-found',
  },
  'release-account': { right: 'own', ask: teamAccount, answer: 'locked' },
  'delete-account': { right: 'own', ask: teamAccount, answer: 'locked' },
  'team-shutdown-preview': { right: 'own', ask: (world) => ({ ...team(world), mode: 'delete' }) },
  'shut-down-team': { right: 'own', ask: (world) => ({ ...team(world), mode: 'delete' }), answer: 'locked' },
  'create-organization-team': { right: 'own', ask: (world) => ({ ...organization(world), name: 'x' }) },
  'add-organization-admins': { right: 'own', ask: (world) => ({ ...organization(world), emails: ['x@example.com'] }) },
  'remove-organization-admin': { right: 'own', ask: (world) => ({ ...organization(world), email: 'x@example.com' }) },

  'set-up-account': { right: 'account', ask: () => ({ name: 'x', password }), answer: 'invalid' },
  'start-two-factor': { right: 'unlocked', ask: none },
  'confirm-two-factor': { right: 'unlocked', ask: () => ({ code: '000000', resetCode: 'x' }), answer: 'expired' },
  'remove-two-factor': { right: 'unlocked', ask: none },
  'connect-provider': { right: 'unlocked', ask: () => ({ provider: 'google' }) },
  'disconnect-provider': { right: 'unlocked', ask: () => ({ provider: 'google' }) },
  'update-profile': { right: 'unlocked', ask: () => ({ name: 'x' }) },
  'set-profile-image': { right: 'unlocked', ask: none, file: picture },
  'send-email-code': { right: 'unlocked', ask: () => ({ email: 'new@example.com' }) },
  'confirm-email-code': { right: 'unlocked', ask: () => ({ code: 'x' }), answer: 'wrong-code' },
  'end-session': { right: 'unlocked', ask: ({ sessionId }) => ({ sessionId }) },
  'recover-work': { right: 'account', ask: () => ({ recoveryId: newId() }), answer: 'not-found' },
  'set-password': { right: 'unlocked', ask: () => ({ password }) },
  'review-account-deletion': { right: 'unlocked', ask: none },
  'delete-own-account': { right: 'unlocked', ask: none },
  reauthenticate: { right: 'session', ask: ({ owner }) => ({ accountId: owner.accountId, password }) },
}

/**
 * The key is the first part of a query and `ask` returns the rest as a list: `projects` with its
 * argument is asked as "projects" followed by the project id. An argument that is itself an object
 * or a list keeps its own brackets, as in `members` and "draft-comments". Reading takes nothing
 * away, so these rows need no particular order among themselves.
 */
export const queryRows: Record<string, Row> = {
  'current-account': { right: 'account' },
  'sign-in-providers': { right: 'anyone' },
  'oauth-clients': { right: 'account', ask: () => ['tides'], answer: 'not-found' },
  accounts: { right: 'account', ask: ({ owner }) => [owner.accountId] },
  sessions: { right: 'account' },
  recoveries: { right: 'account' },
  'upload-room': { right: 'account' },
  'email-preferences': { right: 'account' },
  'writing-month': { right: 'account' },
  'help-articles': { right: 'anyone' },
  installers: { right: 'anyone' },
  desk: { right: 'account' },
  'known-tags': { right: 'account' },
  'ai-model': { right: 'account' },
  templates: { right: 'account' },
  'templates-by-token': { right: 'token', ask: () => [newId()], answer: 'not-found' },
  'invitations-by-token': { right: 'token', ask: ({ openToken }) => [openToken] },
  scripts: { right: 'reached', ask: ({ scriptId }) => [scriptId] },
  'script-drafts': { right: 'reached', ask: ({ scriptId }) => [scriptId] },
  'status-history': { right: 'readonly', ask: ({ scriptId }) => [scriptId] },
  projects: { right: 'readonly', ask: ({ projectId }) => [projectId] },
  'project-report-data': { right: 'account', ask: ({ projectId }) => [{ projectId }] },
  'scene-pages': {
    right: 'readonly',
    // Two arguments: a list of scripts with their scenes, and a language. `versionId` takes the id
    // of a snapshot. The scene id is new, and still a success is expected.
    ask: ({ scriptId, snapshotId }) => [
      [{ scriptId, versionId: snapshotId, sceneIds: [newId()], scenes: ['12'] }],
      'en',
    ],
  },
  members: { right: 'readonly', ask: (world) => [project(world)] },
  'script-call-sheet-templates': { right: 'readonly', ask: ({ scriptId }) => [scriptId] },
  'call-sheet-templates': { right: 'readonly', ask: ({ callSheetTemplateId }) => [callSheetTemplateId] },
  organizations: { right: 'own', ask: ({ organizationId }) => [organizationId] },
  'account-teams': { right: 'account' },
  teams: { right: 'own', ask: ({ teamId }) => [teamId] },
  'team-stats': { right: 'own', ask: ({ teamId }) => [teamId] },
  assignments: { right: 'own', ask: ({ assignmentId }) => [assignmentId] },
  'project-api-keys': { right: 'admin', ask: (world) => [project(world)] },
  'project-contacts': { right: 'readonly', ask: ({ projectId }) => [projectId] },
  'project-groups': { right: 'author', ask: ({ projectId }) => [projectId] },
  'draft-distributions': { right: 'author', forProject: true, ask: ({ draftId }) => [draftId] },
  'distribution-links': { right: 'author', forProject: true, ask: ({ distributionId }) => [distributionId] },
  contacts: { right: 'readonly', ask: ({ contactId }) => [contactId] },
  drafts: { right: 'readonly', ask: ({ draftId }) => [draftId] },
  'draft-info': { right: 'readonly', ask: ({ draftId }) => [draftId] },
  'audit-log': { right: 'readonly', ask: ({ draftId }) => [draftId] },
  outlines: { right: 'readonly', ask: ({ draftId }) => [draftId] },
  'schedule-info': { right: 'readonly', ask: ({ projectId, draftId }) => [projectId, draftId] },
  'draft-snapshots': { right: 'readonly', ask: ({ draftId }) => [draftId] },
  snapshots: { right: 'readonly', ask: ({ snapshotId, draftId }) => [snapshotId, draftId] },
  'draft-comments': { right: 'readonly', ask: ({ draftId }) => [['drafts', draftId]] },
  notifications: { right: 'account' },
  reviews: { right: 'author', ask: ({ reviewId }) => [reviewId] },
  'reviews-pre': { right: 'token', ask: ({ reviewToken }) => [reviewToken] },
  'review-payloads': { right: 'author', ask: ({ reviewId }) => [reviewId] },
  'history-changes': { right: 'readonly', ask: ({ snapshotId, draftId }) => [draftId, snapshotId] },
  'issued-pages': { right: 'readonly', ask: ({ snapshotId, draftId }) => [draftId, snapshotId] },
  'paragraph-history-query': { right: 'readonly', ask: ({ paragraphId, draftId }) => [{ paragraphId, draftId }] },
}

/**
 * The body that the four export addresses share. They differ only in their path.
 */
const exported = { exportKind: 'document', format: 'text', name: 'x', edition: 'velmorapro' }
/**
 * The least that a new script needs, without a title. Both creating and importing use it, the
 * latter with a file.
 */
const newScript = { edition: 'velmorapro', meta: {} }

/**
 * The key is a method and a path in which ":" stands for one variable part. `ask` returns the
 * address with these parts filled in and, for a POST, the body after it. A row without `ask` has
 * no variable part, so its key already holds the address. An `answer` is an error code or, for
 * "/oauth/token", a status written as text.
 */
export const routeRows: Record<string, Row> = {
  'GET /hello': { right: 'anyone' },
  'GET /client-config.edn': { right: 'anyone' },
  'GET /terms': { right: 'anyone' },
  'GET /privacy': { right: 'anyone' },
  'GET /public-sans.woff2': { right: 'anyone' },
  'GET /download': { right: 'anyone' },
  'GET /download/:': { right: 'anyone', ask: () => ['/download/mac'] },
  'GET /feature_requests': { right: 'anyone' },
  'GET /help': { right: 'anyone' },
  'GET /help/:': { right: 'anyone', ask: () => ['/help/notes'] },
  'GET /captcha.js': { right: 'anyone' },
  'GET /auth/google-signin': { right: 'anyone' },
  'GET /auth/apple': { right: 'anyone' },
  'GET /auth/connect/:': { right: 'token', ask: () => ['/auth/connect/google?token=none'] },
  'GET /auth/reauthenticate/:': { right: 'token', ask: () => ['/auth/reauthenticate/google?account=x&request=x'] },
  'GET /auth/callback/:': { right: 'token', ask: () => ['/auth/callback/google?state=none'] },
  'POST /auth/callback/:': { right: 'token', ask: () => ['/auth/callback/google', {}] },
  'POST /auth/code/:': { right: 'token', ask: () => ['/auth/code/none', {}] },
  'GET /oauth/refuse': { right: 'anyone' },
  'POST /oauth/approve': { right: 'anyone', ask: () => ['/oauth/approve', {}] },
  'POST /oauth/token': { right: 'token', ask: () => ['/oauth/token', {}], answer: '422' },
  'GET /distro/:': { right: 'token', ask: () => ['/distro/none'], answer: 'not-found' },
  'GET /exports/:/:': { right: 'token', ask: () => ['/exports/none/x.pdf'], answer: 'not-found' },
  'GET /password_reset/:': { right: 'token', ask: () => ['/password_reset/none'] },
  'POST /password_reset/:': { right: 'token', ask: () => ['/password_reset/none', {}] },
  'GET /api/projects/:': {
    right: 'token',
    // The address wants the prefix before the id: a project "abc" is found under "project_abc".
    // The project is real, and "account-needed" is expected because no key is sent along.
    ask: ({ projectId }) => [`/api/projects/project_${projectId}`],
    answer: 'account-needed',
  },
  'GET /api/snapshots/:': {
    right: 'token',
    // A snapshot goes by its bare id, without a prefix like that of projects.
    ask: ({ snapshotId }) => [`/api/snapshots/${snapshotId}`],
    answer: 'account-needed',
  },
  // Each call and query has its own right.
  'POST /data': { right: 'anyone', ask: () => ['/data', { request: ['track-event', { name: 'x' }] }] },
  'POST /login': {
    right: 'anyone',
    // Being told that the credentials are wrong shows that anyone may try. `sessionDays` is 0
    // here, where `TestClient.logIn` asks for 30.
    ask: () => ['/login', { email: 'x@example.com', password: 'x', sessionDays: 0 }],
    answer: 'wrong-credentials',
  },
  'POST /signup': {
    right: 'anyone',
    // `gather` has already signed the owner up with this address, so the answer is "email-taken"
    // and no further account comes into being.
    ask: () => ['/signup', { email: 'owner@example.com' }],
    answer: 'email-taken',
  },
  'POST /debug/state': { right: 'anyone', ask: () => ['/debug/state', { reason: 'sync', state: {}, events: [] }] },
  'POST /crash-reports': { right: 'anyone', ask: () => ['/crash-reports', {}] },
  'POST /scripts': { right: 'account', ask: () => ['/scripts', newScript] },
  'POST /import_scripts': { right: 'account', ask: () => ['/import_scripts', newScript], file: text },
  'GET /images/profiles/:/:': {
    right: 'account',
    // The picture is filed under the owner, but any account may ask for it. No file has this name,
    // hence "not-found".
    ask: ({ owner }) => [`/images/profiles/${owner.accountId}/x.png`],
    answer: 'not-found',
  },
  'GET /attachments/:/:/:': {
    right: 'reached',
    // Only the script id is real, and it is what the right depends on. The other two parts name
    // nothing.
    ask: ({ scriptId }) => [`/attachments/${scriptId}/x/x`],
    answer: 'not-found',
  },
  'GET /images/scripts/:/:': {
    right: 'reached',
    // One part fewer than an attachment: the script and the file name.
    ask: ({ scriptId }) => [`/images/scripts/${scriptId}/x.png`],
    answer: 'not-found',
  },
  'GET /table-reads/scripts/:/:/:': {
    right: 'reached',
    // Belongs to a script, so a share in one of its drafts is needed, unlike the voices below.
    ask: ({ scriptId }) => [`/table-reads/scripts/${scriptId}/x/x.mp3`],
    answer: 'not-found',
  },
  'GET /table-reads/voices/:/:': {
    right: 'account',
    // Names no script, and so there is nothing to have a share in; an account is enough.
    ask: () => ['/table-reads/voices/murf/none'],
    answer: 'not-found',
  },
  'GET /table_reads/:': { right: 'account', ask: () => ['/table_reads/none'], answer: 'not-found' },
  'POST /drafts/:/export': { right: 'readonly', ask: ({ draftId }) => [`/drafts/${draftId}/export`, exported] },
  'POST /drafts/:/snapshots/:/export': {
    right: 'readonly',
    // Draft and snapshot both stand in the path, and reading the draft is enough to export it.
    ask: ({ draftId, snapshotId }) => [`/drafts/${draftId}/snapshots/${snapshotId}/export`, exported],
  },
  'POST /drafts/:/revisions/:/export': {
    right: 'readonly',
    // A revision is addressed with the same snapshot id as in the row above.
    ask: ({ draftId, snapshotId }) => [`/drafts/${draftId}/revisions/${snapshotId}/export`, exported],
  },
  'POST /drafts/:/snapshots/:/compare/:/export': {
    right: 'readonly',
    // The world has only one snapshot, so it is compared with itself.
    ask: ({ draftId, snapshotId }) => [
      `/drafts/${draftId}/snapshots/${snapshotId}/compare/${snapshotId}/export`,
      exported,
    ],
  },
  'POST /wips': {
    right: 'session',
    // The account stands in the body, and the session has to be or have been one of that account.
    // The list is empty, so nothing is stored for recovery.
    ask: ({ owner }) => ['/wips', { accountId: owner.accountId, reason: 'recovery', wips: [] }],
  },
  'POST /logout': { right: 'anyone', ask: () => ['/logout', {}] },
}
