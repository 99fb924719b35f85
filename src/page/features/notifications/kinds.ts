import type { Translate } from '#page/core'
import type { IconId } from '#page/kit'
import type { Notification } from '#protocol'
import type { listedKinds } from './listed'

export type NotificationSection = 'comments' | 'collaboration' | 'assignments' | 'draft'

type Payload = Notification['payload']

/** A text with marks around its places, and what stands in them: "**%1** joined **%2**". */
type Message = readonly [text: string, ...values: (string | undefined)[]]

export interface NotificationKind {
  section: NotificationSection
  icon: IconId
  /** In the settings. */
  label: string
  message: (translate: Translate, payload: Payload) => Message
}

export const notificationSections: readonly { key: NotificationSection; label: string }[] = [
  { key: 'comments', label: 'Comments' },
  { key: 'collaboration', label: 'Collaboration' },
  { key: 'assignments', label: 'Assignments' },
  { key: 'draft', label: 'Draft' },
]

const longestQuote = 32

/** By what people see as one letter, so that no emoji is cut in two. */
function quoted(text = ''): string {
  const letters = Array.from(new Intl.Segmenter().segment(text.replace(/\s+/g, ' ').trim()), ({ segment }) => segment)
  return letters.length > longestQuote ? `${letters.slice(0, longestQuote).join('')}…` : letters.join('')
}

/** The copy and its script; the main draft has no name of its own. */
const work = ({ data }: Payload) => [data.draftName, data.scriptTitle].filter((name) => name !== undefined)

/** Everything that people are told of. `server/notifications` decides who hears of what. */
export const notificationKinds: Readonly<Record<string, NotificationKind>> = {
  'comment-new': {
    section: 'comments',
    icon: 'phosphor/chat-circle',
    label: 'New comment',
    message(translate, payload) {
      const { threadId, data } = payload
      const said = [data.authorName, quoted(data.commentText), ...work(payload)]
      if (threadId)
        return data.draftName
          ? [translate('notice.reply-draft', '**%1** replied "*%2*" to a comment on **%3** - **%4**'), ...said]
          : [translate('notice.reply', '**%1** replied "*%2*" to a comment on **%3**'), ...said]
      return data.draftName
        ? [translate('notice.comment-draft', '**%1** commented "*%2*" on **%3** - **%4**'), ...said]
        : [translate('notice.comment', '**%1** commented "*%2*" on **%3**'), ...said]
    },
  },
  'comment-mention': {
    section: 'comments',
    icon: 'phosphor/at',
    label: 'Mentions',
    message: (translate, payload) => [
      payload.data.draftName
        ? translate('notice.mention-draft', '**%1** mentioned you on a comment "*%2*" on **%3** - **%4**')
        : translate('notice.mention', '**%1** mentioned you on a comment "*%2*" on **%3**'),
      payload.data.authorName,
      quoted(payload.data.commentText),
      ...work(payload),
    ],
  },
  'comment-reaction': {
    section: 'comments',
    icon: 'phosphor/smiley',
    label: 'Comment Reactions (Emojis)',
    message: (translate, payload) => [
      payload.data.draftName
        ? translate('notice.reaction-draft', '**%1** reacted %4 to your comment "*%5*" on **%2** - **%3**')
        : translate('notice.reaction', '**%1** reacted %3 to your comment "*%4*" on **%2**'),
      payload.data.authorName,
      ...work(payload),
      payload.data.reaction,
      quoted(payload.data.commentText),
    ],
  },
  'team-added': {
    section: 'collaboration',
    icon: 'phosphor/users-three',
    label: 'Added to a team',
    message: (translate, { data }) => [
      translate('notice.team', '**%1** added you to **%2**'),
      data.authorName ?? translate('notice.someone', 'Someone'),
      data.teamName,
    ],
  },
  'invitation-received': {
    section: 'collaboration',
    icon: 'phosphor/envelope-simple',
    label: 'New Invitation',
    message: (translate, payload) => [
      payload.data.draftName
        ? translate('notice.invitation-draft', '**%1** invited you to join **%2** - **%3**')
        : translate('notice.invitation', '**%1** invited you to join **%2**'),
      payload.data.authorName,
      ...work(payload),
    ],
  },
  'invitations-ended': {
    section: 'collaboration',
    icon: 'phosphor/link-break',
    label: 'Ended invitations',
    message: (translate, payload) => [
      payload.data.draftName
        ? translate(
            'notice.invitations-ended-draft',
            'The open invitations to **%1** - **%2** have ended, since an admin who knew them no longer manages it. Please invite again: %3',
          )
        : translate(
            'notice.invitations-ended',
            'The open invitations to **%1** have ended, since an admin who knew them no longer manages it. Please invite again: %2',
          ),
      ...work(payload),
      [...new Set(payload.data.invited)]
        .map((name) => name || translate('notice.link', 'whoever had the link'))
        .join(', '),
    ],
  },
  'collab-joined': {
    section: 'collaboration',
    icon: 'phosphor/user-plus',
    label: 'New Collaborator',
    message(translate, payload) {
      const { authorName, draftName, more } = payload.data
      if (more)
        return [
          draftName
            ? translate('notice.more-joined-draft', '**%1** and %2 more joined the draft **%3** - **%4**')
            : translate('notice.more-joined', '**%1** and %2 more joined **%3**'),
          authorName,
          String(more),
          ...work(payload),
        ]
      return [
        draftName
          ? translate('notice.joined-draft', '**%1** joined the draft **%2** - **%3**')
          : translate('notice.joined', '**%1** joined **%2**'),
        authorName,
        ...work(payload),
      ]
    },
  },
  'collab-revoked': {
    section: 'collaboration',
    icon: 'phosphor/user-minus',
    label: 'Access revoked',
    message: (translate, payload) => [
      payload.data.draftName
        ? translate('notice.revoked-draft', '**%1** revoked your access from **%2** - **%3**')
        : translate('notice.revoked', '**%1** revoked your access from **%2**'),
      payload.data.authorName,
      ...work(payload),
    ],
  },
  'assignment-received': {
    section: 'assignments',
    icon: 'phosphor/chalkboard-simple',
    label: 'New assignment',
    message: (translate, { data }) => [
      translate('notice.assignment', 'You have received an assignment: **%1**'),
      data.assignmentTitle,
    ],
  },
  'draft-published': {
    section: 'draft',
    icon: 'phosphor/git-branch',
    label: 'Draft made public',
    message: (translate, { data }) => [
      translate('notice.published', '**%1** (**%2**) is now public'),
      data.draftName || translate('notice.untitled-copy', 'Untitled Branch Copy'),
      data.scriptTitle,
    ],
  },
  'draft-status-changed': {
    section: 'draft',
    icon: 'phosphor/flag',
    label: 'Draft status changed',
    message: (translate, payload) =>
      payload.data.assigned
        ? [translate('notice.assigned', '**%1** assigned you to **%2**'), payload.data.authorName, ...work(payload)]
        : [
            payload.data.draftName
              ? translate('notice.status-draft', "**%1** changed **%2**'s (**%3**) status to **%4**")
              : translate('notice.status', "**%1** changed **%2**'s status to **%3**"),
            payload.data.authorName,
            ...work(payload),
            payload.data.status || translate('notice.no-status', 'No status'),
          ],
  },
  'draft-beat-assigned': {
    section: 'draft',
    icon: 'phosphor/cards',
    label: 'Beat assigned',
    message: (translate, payload) => [
      payload.data.draftName
        ? translate('notice.beat-draft', 'You were assigned a beat _%1_ on **%2** - **%3**')
        : translate('notice.beat', 'You were assigned a beat _%1_ on **%2**'),
      payload.data.beatTitle?.trim() || translate('notice.untitled-beat', 'Untitled Beat'),
      ...work(payload),
    ],
  },
} satisfies Record<(typeof listedKinds)[number], NotificationKind>

export interface MessagePart {
  text: string
  /** A name, or what somebody wrote. */
  style?: 'name' | 'written'
}

/** The message in parts. Its marks are read before anything is filled in, so that names and quotes stay plain text. */
export function messageParts([text, ...values]: Message): MessagePart[] {
  return text.split(/(\*\*%\d\*\*|\*%\d\*|_%\d_|%\d)/).flatMap((part): MessagePart[] => {
    const [, mark, place] = /^(\*\*|\*|_|)%(\d)/.exec(part) ?? []
    if (place === undefined) return part === '' ? [] : [{ text: part }]
    const value = values[Number(place) - 1] ?? ''
    return [mark === '' ? { text: value } : { text: value, style: mark === '**' ? 'name' : 'written' }]
  })
}
