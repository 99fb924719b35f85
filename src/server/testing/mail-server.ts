/*
 * Plays the receiving side of an SMTP conversation on a free local port. Each connection keeps its
 * own address and its own state, either commands or message text, and finished messages land in
 * the shared `taken`. `close` also destroys open sockets, since the server would otherwise wait
 * for them.
 */
import { type AddressInfo, createServer, type Socket } from 'node:net'

/** A mail server on this machine. What it answers to an address is up to the test; it remembers what it took, in order. */
export async function testMailServer(answer: (address: string) => string | Promise<string> = () => '250 fine') {
  const taken: { to: string; text: string }[] = []
  const sockets = new Set<Socket>()
  const server = createServer((socket) => {
    sockets.add(socket)
    let said = ''
    let to = ''
    let isText = false
    const reply = async (line: string) => {
      if (!line.startsWith('RCPT TO:')) return line === 'DATA' ? '354 go on' : '250 fine'
      to = /<(.*)>/.exec(line)![1]!
      return answer(to)
    }
    socket.write('220 here\r\n')
    socket.on('error', () => undefined)
    socket.on('data', async (chunk) => {
      said += chunk
      const end = isText ? '\r\n.\r\n' : '\r\n'
      if (!said.endsWith(end)) return
      const whole = said
      said = ''
      if (isText) taken.push({ to, text: whole })
      const line = isText ? '250 taken' : await reply(whole.trim())
      // The reply decides how the next input is read: after "354 go on" it is text up to a line
      // with a lone dot, and "250 taken" goes back to commands.
      isText = line.startsWith('354')
      socket.write(`${line}\r\n`)
    })
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  return {
    taken,
    settings: {
      server: `smtp://127.0.0.1:${(server.address() as AddressInfo).port}`,
      from: 'Velmora <post@example.org>',
    },
    close() {
      server.close()
      for (const socket of sockets) socket.destroy()
    },
  }
}
