declare global {
  interface Window {
    /** Asked by the page's own script, before the application was there: address → what came, if anything did. */
    __vmEarlyAnswers?: Record<string, Promise<string | undefined> | undefined>
  }
}

/** Each answer serves once: whoever asks again wants to know how things are by then. */
export async function earlyAnswer(address: string): Promise<string | undefined> {
  const answer = window.__vmEarlyAnswers?.[address]
  if (answer) delete window.__vmEarlyAnswers?.[address]
  return answer
}
