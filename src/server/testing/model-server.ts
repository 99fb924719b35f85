import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as after } from 'node:timers/promises'

/** What a model was asked. */
export interface Asked {
  model: string
  messages: { role: string; content: string }[]
  key: string | undefined
}

type Answer = string | ((response: ServerResponse, asked: Asked) => void | Promise<void>)

const pieceOf = (content: string) => `data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`

/** Writes an answer as models do: a few letters at a time, and cut wherever the line cuts them. */
export async function speak(response: ServerResponse, text: string, pause = 0): Promise<void> {
  if (!response.headersSent) response.writeHead(200, { 'content-type': 'text/event-stream' })
  for (const piece of text.match(/[\s\S]{1,7}/gu) ?? []) {
    const bytes = Buffer.from(pieceOf(piece))
    response.write(bytes.subarray(0, 40))
    if (pause) await after(pause)
    response.write(bytes.subarray(40))
  }
}

export const finish = (response: ServerResponse) =>
  response.end(`data: ${JSON.stringify({ choices: [{ delta: {}, finish_reason: 'stop' }] })}\n\ndata: [DONE]\n\n`)

/** Answers each task in its own way. A task is known by how that begins what the model is told. */
export const byTask =
  (answers: Record<string, string | ((asked: Asked) => Answer)>) =>
  (asked: Asked): Answer => {
    const [, answer = 'Nobody asked for this.'] =
      Object.entries(answers).find(([task]) => asked.messages[0]!.content.startsWith(task)) ?? []
    return typeof answer === 'string' ? answer : answer(asked)
  }

/** Speaks as servers of AI models do, as well and as badly as a test wants it. */
export async function modelServer(port = 0) {
  const asked: Asked[] = []
  const provider = {
    answer: ((request: Asked) => `So: ${request.messages.at(-1)!.content}`) as (asked: Asked) => Answer,
  }
  const server = createServer(async (request, response) => {
    const chunks: Buffer[] = []
    for await (const chunk of request) chunks.push(chunk as Buffer)
    if (request.url !== '/v1/chat/completions') return response.writeHead(404).end('{}')
    const body = JSON.parse(String(Buffer.concat(chunks))) as Omit<Asked, 'key'>
    const question = { ...body, key: request.headers.authorization }
    asked.push(question)
    const answer = provider.answer(question)
    if (typeof answer !== 'string') return answer(response, question)
    await speak(response, answer)
    finish(response)
  })
  await new Promise<void>((resolve) => server.listen(port, '127.0.0.1', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const close = () => {
    server.closeAllConnections()
    server.close()
  }
  return Object.assign(provider, { url, asked, close })
}
