// Everything that says whether the project is sound, in the order of how fast it answers.
import { readFileSync, rmSync } from 'node:fs'
import { needBrowser } from './browser.mjs'
import { build, installPackages, main, root, run } from './prepare.mjs'

const results = { vitest: `${root}test-results/vitest.json`, playwright: `${root}test-results/playwright.json` }
const read = (file) => JSON.parse(readFileSync(file, 'utf8'))

await main(async () => {
  installPackages()
  run('npm', ['run', '--silent', 'check'])
  rmSync(`${root}test-results`, { recursive: true, force: true })
  // A machine that is busy with other things may stand still for seconds: what needed a second try is listed.
  const reporters = ['dot', 'json', './scripts/second-tries.mjs'].map((name) => `--reporter=${name}`)
  run('npx', ['vitest', 'run', '--retry=1', ...reporters, `--outputFile.json=${results.vitest}`])
  const browser = needBrowser()
  build()
  run('npx', ['playwright', 'test', '--retries=2'], {
    env: {
      ...process.env,
      VELMORA_CHROMIUM: browser,
      PLAYWRIGHT_JSON_OUTPUT_NAME: results.playwright,
    },
  })
  const units = read(results.vitest)
  const { stats } = read(results.playwright)
  const passed = units.numPassedTests + stats.expected + stats.flaky
  const late = stats.flaky > 0 ? `, ${stats.flaky} of them at another try` : ''
  console.log(`\n${passed} passed${late}, ${units.numFailedTests + stats.unexpected} failed`)
})
