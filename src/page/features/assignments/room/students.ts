import type { Id } from '#domain/ids'
import type { Team } from '#protocol'

type Member = Team['members'][number]

/** What names somebody among the students: the address, or the account where there is none. */
export const studentKey = ({ email, accountId }: Member): string => email.trim().toLowerCase() || (accountId ?? '')

export const studentsOf = (classroom: Team | undefined): readonly Member[] =>
  (classroom?.members ?? []).filter(({ admin }) => !admin)

/** Addresses and ids as people type them, one after the other. */
export function readStudents(entries: Iterable<string>): { emails: string[]; accountIds: Id[] } {
  const all = [...new Set(entries)].filter(Boolean)
  const isEmail = (entry: string) => entry.includes('@')
  return {
    emails: [...new Set(all.filter(isEmail).map((email) => email.toLowerCase()))],
    accountIds: all.filter((entry) => !isEmail(entry)),
  }
}

/** Where those are kept whom a teacher adds to the next assignment of a class. */
export const newcomersTo = (classroomId: Id): string => `assignment ${classroomId}`

export const typedStudents = (text: string): string[] => text.split(/[\s,;]+/)
