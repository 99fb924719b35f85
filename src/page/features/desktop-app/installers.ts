import type { Environment } from '#page/core'
import type { InstallerKind } from '#protocol'

const kindsFor: Partial<Record<Environment['platform'], readonly InstallerKind[]>> = {
  mac: ['mac', 'mac-arm64'],
  windows: ['win'],
  other: ['linux'],
}

/** What of it is for the machine that somebody is at. */
export const installersFor = ({ platform }: Environment, known: { kinds: readonly InstallerKind[] } | undefined) =>
  (kindsFor[platform] ?? []).filter((kind) => known?.kinds.includes(kind))
