/** Documents that can lie beside something, by the endings of their names. */
export const documentTypes: Readonly<Record<string, string>> = {
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  rtf: 'application/rtf',
  txt: 'text/plain',
  md: 'text/markdown',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  csv: 'text/csv',
}

/** What browsers and systems say in place of these. */
const otherNames: Readonly<Record<string, readonly string[]>> = {
  'application/rtf': ['application/x-rtf', 'text/rtf', 'text/richtext'],
  'text/markdown': ['text/x-markdown', 'text/plain'],
  'text/csv': ['application/vnd.ms-excel', 'application/csv', 'text/plain'],
}

export const pictureTypes: readonly string[] = ['image/jpeg', 'image/png', 'image/gif']

export const largestDocument = 5_242_880

export const documentType = (name: string): string | undefined =>
  documentTypes[/\.([^.]+)$/.exec(name)?.[1]?.toLowerCase() ?? '']

interface GivenFile {
  name: string
  size: number
  /** As the system has it, which may know none. */
  type: string
}

/** What a file is to those who attach it, or why it can't be attached. */
export function attachmentKind({ name, size, type }: GivenFile): 'picture' | 'document' | 'unsupported' | 'too-large' {
  if (pictureTypes.includes(type)) return 'picture'
  const known = documentType(name)
  if (type.startsWith('image/') || known === undefined) return 'unsupported'
  if (size > largestDocument) return 'too-large'
  const names = ['', 'application/octet-stream', known, ...(otherNames[known] ?? [])]
  return names.includes(type) ? 'document' : 'unsupported'
}
