// Everything that says whether the project is sound, in the order of how fast it answers.
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { needBrowser } from './browser.mjs'
import { build, installPackages, main, root, run, Unprepared } from './prepare.mjs'

const folder = `${root}test-results`
const unitSum = ({ numPassedTests, numFailedTests }) => ({ passed: numPassedTests, failed: numFailedTests, late: 0 })
const journeySum = ({ stats }) => ({
  passed: stats.expected + stats.flaky,
  failed: stats.unexpected,
  late: stats.flaky,
})

/** Runs the tests to their end, also when some fail, and reads their sum from the file that they leave. */
function sumOf(name, args, read, options) {
  const file = `${folder}/${name}.json`
  const env = { ...process.env, PLAYWRIGHT_JSON_OUTPUT_NAME: file, ...options }
  let stopped = 0
  try {
    run('npx', [name, ...args], { env })
  } catch (error) {
    if (!(error instanceof Unprepared)) throw error
    stopped = 1
  }
  const sum = existsSync(file) ? read(JSON.parse(readFileSync(file, 'utf8'))) : { passed: 0, failed: 0, late: 0 }
  // What breaks outside of a test, such as a server that doesn't start, has failed, too.
  return { ...sum, failed: Math.max(sum.failed, stopped) }
}

await main(async () => {
  installPackages()
  run('npm', ['run', '--silent', 'check'])
  rmSync(folder, { recursive: true, force: true })
  // A machine that is busy with other things may stand still for seconds: what needed a second try is listed.
  const reporters = ['dot', 'json', './scripts/second-tries.mjs'].map((name) => `--reporter=${name}`)
  const units = sumOf('vitest', ['run', '--retry=1', ...reporters, `--outputFile.json=${folder}/vitest.json`], unitSum)
  const browser = needBrowser()
  build()
  const journeys = sumOf('playwright', ['test', '--retries=2', '--reporter=dot,json'], journeySum, {
    VELMORA_CHROMIUM: browser,
  })
  const failed = units.failed + journeys.failed
  const late = journeys.late > 0 ? `, ${journeys.late} of them at another try` : ''
  console.log(`\n${units.passed + journeys.passed} passed${late}, ${failed} failed`)
  if (failed > 0) process.exitCode = 1
})
