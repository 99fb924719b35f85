const thoughtMark = /<(\/?)think(?:ing)?>|<\|channel\|>(?:analysis|(final))<\|message\|>/i
/** Where servers of small models leave in what parts those who talk. */
const turnMarks = /<\|\w{1,30}\|>|<(?:start|end)_of_turn>/g
/** With the next letters it may become one. */
const begunMark = /<(?:\/?\w{0,13}|\|\w{0,30}\|?|\|channel\|>\w{0,8}(?:<\|?\w{0,7}\|?)?)$/

/** What a model says, without what it thinks aloud before. */
export class Spoken {
  /** As far as that is sure. */
  text = ''
  private rest = ''
  private isThinking = false

  private say(more: string): void {
    const words = more.replace(turnMarks, '')
    if (!this.isThinking) this.text += this.text ? words : words.trimStart()
  }

  hear(piece: string): void {
    this.rest += piece
    for (let mark = thoughtMark.exec(this.rest); mark; mark = thoughtMark.exec(this.rest)) {
      const isEnd = mark[1] === '/' || mark[2] !== undefined
      this.say(this.rest.slice(0, mark.index))
      // Some servers leave out where the thoughts begin.
      if (isEnd && !this.isThinking) this.text = ''
      this.isThinking = !isEnd
      this.rest = this.rest.slice(mark.index + mark[0].length)
    }
    const sure = begunMark.exec(this.rest)?.index ?? this.rest.length
    this.say(this.rest.slice(0, sure))
    this.rest = this.rest.slice(sure)
  }

  /** All of it: nothing more comes. */
  end(): string {
    this.say(this.rest)
    this.rest = ''
    return this.text.replace(/(?:<\/s>|\[\/INST\])\s*$/, '')
  }
}
