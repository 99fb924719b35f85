/*
 * Holds the welcome questions as data: one workflow per edition, alike but for its id and the hint
 * under the writing answer. The `purpose` answer goes through a branch, where `read` leads to the
 * exit with `toDesk` and any other answer to `start`.
 */
import { checkWorkflow, type Workflow } from '#domain/onboarding'
import type { IconId } from '#page/kit'
import type { Edition } from '#protocol'

export interface WelcomeQuestion {
  /** "%1" stands for the name of who is asked. */
  title: string
  /**
   * `value` is what gets stored as the answer and what the branch compares; it is also part of the
   * translation keys, so renaming one means changing all three places.
   */
  options: readonly { value: string; icon: IconId; label: string; hint: string }[]
}

/** Whoever came to read has nothing to begin; everybody else chooses how. */
const workflow = (id: Edition, writing: string): Workflow<WelcomeQuestion> => ({
  version: 2,
  id,
  entry: 'purpose',
  steps: [
    {
      id: 'purpose',
      kind: 'question',
      question: {
        title: 'What brings you here, %1?',
        options: [
          { value: 'write', icon: 'phosphor/pencil-simple-line', label: 'I write', hint: writing },
          {
            value: 'read',
            icon: 'phosphor/chats-circle',
            label: 'I read and comment',
            hint: 'Somebody sent me a script',
          },
        ],
      },
      next: 'who-writes',
    },
    { id: 'who-writes', kind: 'branch', next: { if: [{ '===': [{ var: 'purpose' }, 'read'] }, 'desk', 'start'] } },
    { id: 'start', kind: 'exit', next: null },
    { id: 'desk', kind: 'exit', next: null, data: { toDesk: true } },
  ],
})

export const welcomeWorkflows = {
  velmorapro: checkWorkflow(workflow('velmorapro', 'Screenplays, series, plays')),
  quorvel: checkWorkflow(workflow('quorvel', 'Stories, articles, books')),
}
