import type { Resource } from './entities'

/** As people on a set call them. */
export const usualDepartments = [
  'Production',
  'Direction',
  'Script',
  'Camera',
  'Grip',
  'Lighting',
  'Sound',
  'Art',
  'Props',
  'Construction',
  'Wardrobe',
  'Hair and Make-up',
  'Special Effects',
  'Visual Effects',
  'Stunts',
  'Locations',
  'Transport',
  'Casting',
  'Catering',
  'Medical',
] as const

const keyDepartments: ReadonlySet<string | undefined> = new Set(['production', 'direction'])

/** Who can be asked on the day, whatever happens: whom somebody has marked, else those who run the film. */
export const isKeyContact = ({ keyContact, department }: Pick<Resource, 'keyContact' | 'department'>): boolean =>
  keyContact ?? keyDepartments.has(department?.trim().toLowerCase())
