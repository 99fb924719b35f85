// Puts a new build where the last one was, while a server may run from there and pages of the last one are open.
import { existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'

const week = 7 * 24 * 3_600_000
/** Some seven builds have so many parts. */
const mostEarlier = 2000

function filesIn(folder) {
  if (!existsSync(folder)) return []
  const entries = readdirSync(folder, { recursive: true, withFileTypes: true })
  return entries.flatMap((entry) =>
    entry.isFile() ? relative(folder, join(entry.parentPath ?? entry.path, entry.name)) : [],
  )
}

/** A file is in one place or in the other, and never in pieces. */
function move(name, from, to) {
  mkdirSync(dirname(join(to, name)), { recursive: true })
  renameSync(join(from, name), join(to, name))
}

/**
 * Takes what was built in `next` over into `current`. What only the last build had goes to `earlier`, where pages that
 * are still open find it for a week.
 */
export function replaceBuild(next, current, earlier, now = new Date()) {
  const last = filesIn(current)
  // The page comes when all that it names is there.
  const built = filesIn(next).sort((a, b) => a.endsWith('.html') - b.endsWith('.html'))
  for (const name of built) move(name, next, current)
  rmSync(next, { recursive: true, force: true })

  const kept = new Set(built)
  for (const name of last.filter((own) => !kept.has(own))) {
    utimesSync(join(current, name), now, now)
    move(name, current, earlier)
  }
  const since = (name) => statSync(join(earlier, name)).mtimeMs
  const byAge = filesIn(earlier)
    .map((name) => ({ name, since: since(name) }))
    .sort((a, b) => b.since - a.since)
  for (const [index, own] of byAge.entries())
    if (index >= mostEarlier || now - own.since > week) rmSync(join(earlier, own.name))
}
