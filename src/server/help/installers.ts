import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { InstallerKind } from '#protocol'

/** What the build calls them. */
const patterns: Record<InstallerKind, RegExp> = {
  win: /\.exe$/i,
  mac: /^(?!.*arm64).*\.dmg$/i,
  'mac-arm64': /^(?=.*arm64).*\.dmg$/i,
  linux: /\.AppImage$/i,
}

/**
 * The desktop program for people to install: the newest file of each kind in the folder "installers" of the server's
 * data, where whoever keeps this server has put them.
 */
export function installers(dataFolder: string): Map<InstallerKind, { name: string; path: string }> {
  const folder = join(dataFolder, 'installers')
  let names: string[] = []
  try {
    names = readdirSync(folder)
  } catch {
    // Most servers have none.
  }
  const files = names
    .map((name) => ({ name, path: join(folder, name) }))
    .map((file) => ({ ...file, changedAt: statSync(file.path, { throwIfNoEntry: false })?.mtimeMs ?? 0 }))
    .sort((a, b) => b.changedAt - a.changedAt)
  return new Map(
    (Object.keys(patterns) as InstallerKind[]).flatMap((kind) => {
      const file = files.find(({ name }) => patterns[kind].test(name))
      return file ? [[kind, file] as const] : []
    }),
  )
}
