/** What the list shows. How each of them reads comes with the list; of others a newer server may tell. */
export const listedKinds = [
  'comment-new',
  'comment-mention',
  'comment-reaction',
  'team-added',
  'invitation-received',
  'invitations-ended',
  'collab-joined',
  'collab-revoked',
  'assignment-received',
  'draft-published',
  'draft-status-changed',
  'draft-beat-assigned',
] as const
