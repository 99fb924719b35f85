import { execFileSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { Administration, Id } from '#protocol'
import type { TestClient } from './client'

const script = fileURLToPath(new URL('../../../scripts/organization.mjs', import.meta.url))

/** Makes an organization as the owner of the server does; its administrator has a confirmed address. */
export async function organizationOf(
  admin: TestClient,
  email: string,
  dataFolder: string,
  { name = 'Harbour', isSchool = false } = {},
): Promise<Id> {
  execFileSync(process.execPath, [script, name, email, ...(isSchool ? ['--school'] : [])], {
    env: { ...process.env, VELMORA_DATA: dataFolder },
  })
  const { organizations } = await admin.query<Administration>('account-teams')
  return organizations.at(-1)!.id
}
