/** Names the tests that passed only when they were tried again, and why: some have a cause that wants to be found. */
export default class SecondTries {
  tries = []

  onTestCaseResult(test) {
    if (!test.diagnostic()?.flaky) return
    const [reason] = test.result().errors ?? []
    this.tries.push(`${test.module.relativeModuleId} > ${test.fullName}\n  ${reason?.message ?? 'no reason given'}`)
  }

  onTestRunEnd() {
    for (const one of this.tries) console.log(`passed at its second try: ${one}`)
  }
}
