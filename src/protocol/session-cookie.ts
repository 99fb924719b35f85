/** Who signed in when its name said nothing of ports still has this one. */
export const earlierSessionCookie = 'auth-token'

/**
 * The name of the cookie that holds a session of the server at this address. Browsers hand what one server of a machine
 * leaves to all others there, whatever their ports.
 */
export function sessionCookie(url: string): string {
  const { port } = new URL(url)
  return port ? `${earlierSessionCookie}-${port}` : earlierSessionCookie
}
