// Makes a school or another organization, whose first administrator then makes its classrooms and teams; renames one, or
// takes back one that has none yet. It can be done while the server runs.
// npm run organization -- "Harbour School" head@harbour.example --school
import { randomUUID } from 'node:crypto'
import { parseArgs } from 'node:util'
import { main, openData, Unprepared } from './prepare.mjs'

const usage = `npm run organization -- "Its name" administrator@its.address [--school]
npm run organization -- "Its name" --rename "Its new name"
npm run organization -- "Its name" --remove`

const options = { school: { type: 'boolean' }, rename: { type: 'string' }, remove: { type: 'boolean' } }

/** Without "--" before it, npm takes what begins so for its own: as a switch, or with the word behind it. */
function takenByNpm(words) {
  const { npm_config_school: school, npm_config_rename: rename, npm_config_remove: remove } = process.env
  return {
    ...(school && { school: true }),
    ...(remove && { remove: true }),
    ...(rename && { rename: rename === 'true' ? words.pop() : rename }),
  }
}

function readWords() {
  try {
    const { values, positionals } = parseArgs({ options, allowPositionals: true })
    const words = positionals.map((word) => word.trim())
    return { ...takenByNpm(words), ...values, words }
  } catch (error) {
    throw new Unprepared(`${error.message.split('. ')[0]}.\n${usage}`)
  }
}

function refuseTaken(database, name) {
  if (database.prepare('SELECT 1 FROM organizations WHERE name = ? COLLATE NOCASE').get(name))
    throw new Unprepared(`"${name}" is there already.`)
}

function make(database, name, email, kind) {
  refuseTaken(database, name)
  const [id, now] = [randomUUID(), Date.now()]
  database.prepare('INSERT INTO organizations VALUES (?, ?, ?, ?)').run(id, name, kind, now)
  // Whoever hasn't signed up yet has it as soon as the address is confirmed.
  const account = database.prepare('SELECT id FROM accounts WHERE email = ? AND confirmedAt IS NOT NULL').get(email)
  database
    .prepare('INSERT INTO organizationAdmins (id, organizationId, email, accountId, createdAt) VALUES (?, ?, ?, ?, ?)')
    .run(randomUUID(), id, email, account?.id ?? null, now)
  return `The ${kind} "${name}" is there. Whoever signs in as ${email} administers it.`
}

/** Of several with one name, from before that was refused, the newest. */
function change(database, name, condition, statement, ...values) {
  const found = `SELECT id FROM organizations WHERE name = ? ${condition} ORDER BY createdAt DESC LIMIT 1`
  return database.prepare(`${statement} WHERE id = (${found})`).run(...values, name).changes > 0
}

function rename(database, name, newName) {
  if (newName.toLowerCase() !== name.toLowerCase()) refuseTaken(database, newName)
  if (!change(database, name, '', 'UPDATE organizations SET name = ?', newName))
    throw new Unprepared(`There is no "${name}".`)
  return `${name} is called ${newName} now.`
}

function remove(database, name) {
  const isEmpty = 'AND id NOT IN (SELECT organizationId FROM teams WHERE organizationId IS NOT NULL)'
  if (!change(database, name, isEmpty, 'DELETE FROM organizations'))
    throw new Unprepared(`There is no "${name}" without teams or classrooms. Who administers it can delete those.`)
  return `${name} is gone.`
}

await main(async () => {
  const { words, school, rename: newName, remove: isRemoved } = readWords()
  const [name, email = ''] = words
  const isMade = newName === undefined && !isRemoved
  const isClear = isMade ? words.length === 2 && /^[^\s@]+@[^\s@]+$/.test(email) : words.length === 1 && !school
  if (!name || !isClear || newName?.trim() === '' || (isRemoved && newName)) throw new Unprepared(usage)
  const database = await openData()
  const carryOut = database.transaction(() => {
    if (isRemoved) return remove(database, name)
    return isMade
      ? make(database, name, email, school ? 'school' : 'organization')
      : rename(database, name, newName.trim())
  })
  // The server may be writing: what was read must not be older than what is written.
  const done = carryOut.immediate()
  database.close()
  console.log(done)
})
