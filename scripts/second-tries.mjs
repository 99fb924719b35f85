/** Names the tests that passed only when they were tried again: some have a cause that wants to be found. */
export default class SecondTries {
  names = []

  onTestCaseResult(test) {
    if (test.diagnostic()?.flaky) this.names.push(`${test.module.relativeModuleId} > ${test.fullName}`)
  }

  onTestRunEnd() {
    for (const name of this.names) console.log(`passed at its second try: ${name}`)
  }
}
