import { signal } from '@preact/signals-core'

/** The open modal dialogs, the topmost last. Only what lies inside that one can be reached. */
const openDialogs = signal<readonly HTMLDialogElement[]>([])

export const enterDialog = (dialog: HTMLDialogElement): void => {
  openDialogs.value = [...openDialogs.peek().filter((other) => other !== dialog), dialog]
}

export const leaveDialog = (dialog: HTMLDialogElement): void => {
  openDialogs.value = openDialogs.peek().filter((other) => other !== dialog)
}

export const topDialog = (): HTMLDialogElement | undefined => openDialogs.value.at(-1)

/** What a dialog begins with: a field that waits for words comes before an entry of a list that is shown. */
export const beginningOf = (dialog: Element): HTMLElement | null =>
  dialog.querySelector<HTMLElement>(':is(input, textarea)[data-autofocus]') ??
  dialog.querySelector<HTMLElement>('[data-autofocus]')
