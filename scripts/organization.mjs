// Makes a school or another organization, whose first administrator then makes its classrooms and teams. It can be done
// while the server runs.
// npm run organization -- "Harbour School" head@harbour.example --school
import { randomUUID } from 'node:crypto'
import { main, openData, Unprepared } from './prepare.mjs'

const usage = 'Which one? npm run organization -- "Its name" administrator@its.address [--school]'

await main(async () => {
  const words = process.argv.slice(2)
  const [name = '', email = ''] = words.filter((word) => !word.startsWith('--'))
  if (!name.trim() || !/^[^\s@]+@[^\s@]+$/.test(email)) throw new Unprepared(usage)
  const kind = words.includes('--school') ? 'school' : 'organization'
  const database = await openData()
  const [id, now] = [randomUUID(), Date.now()]
  database.transaction(() => {
    database.prepare('INSERT INTO organizations VALUES (?, ?, ?, ?)').run(id, name.trim(), kind, now)
    // Whoever hasn't signed up yet has it as soon as the address is confirmed.
    const account = database.prepare('SELECT id FROM accounts WHERE email = ? AND confirmedAt IS NOT NULL').get(email)
    database
      .prepare(
        'INSERT INTO organizationAdmins (id, organizationId, email, accountId, createdAt) VALUES (?, ?, ?, ?, ?)',
      )
      .run(randomUUID(), id, email, account?.id ?? null, now)
  })()
  database.close()
  console.log(`${name.trim()} is there. Whoever signs in as ${email} administers it.`)
})
