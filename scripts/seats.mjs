// Says how many people a team or classroom has room for; without a number there is no limit. It can be done while the
// server runs.
// npm run seats -- "Harbour School" "Radio drama" 20
import { main, openData, Unprepared } from './prepare.mjs'

const usage = 'Of which team? npm run seats -- "The organization\'s name" "The team\'s name" [how many]'

await main(async () => {
  const [organization, team, limit] = process.argv.slice(2)
  if (!organization || !team || (limit !== undefined && !/^\d{1,6}$/.test(limit))) throw new Unprepared(usage)
  const database = await openData()
  const { changes } = database
    .prepare(
      'UPDATE teams SET seatLimit = ? WHERE name = ? AND organizationId IN (SELECT id FROM organizations WHERE name = ?)',
    )
    .run(limit === undefined ? null : Number(limit), team, organization)
  database.close()
  if (changes === 0) throw new Unprepared(`There is no team "${team}" in "${organization}".`)
  console.log(limit === undefined ? `${team} has room for everybody.` : `${team} has ${limit} seats.`)
})
