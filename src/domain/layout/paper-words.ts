/** What a page says by itself: the same on the sheet and on paper, whatever language its reader has chosen. */
export const paperWords = {
  more: '(MORE)',
  contd: "(CONT'D)",
  sceneEnds: '(CONTINUED)',
  sceneGoesOn: 'CONTINUED:',
} as const
