import { expect, test } from 'vitest'
import { formParts } from './form-data'

async function written(form: FormData): Promise<[Buffer, string]> {
  const response = new Response(form)
  return [Buffer.from(await response.arrayBuffer()), response.headers.get('content-type')!]
}

test('a form is read as it was sent', async () => {
  const form = new FormData()
  const bytes = Buffer.from('\r\n--\r\n\r\nname="x"\0\xff', 'latin1')
  form.append('file', new File([new Uint8Array(bytes)], 'Été "1"; name=é.png'))
  form.append('empty', new File([], 'none'))
  form.append('body-params', '["^ "]')
  const parts = formParts(...(await written(form)))!
  expect(parts.get('file')).toEqual({ content: bytes, fileName: 'Été "1"; name=é.png' })
  expect(parts.get('empty')?.content).toHaveLength(0)
  expect(parts.get('body-params')).toEqual({ content: Buffer.from('["^ "]') })
})

test('what is cut off or no form is refused', async () => {
  const form = new FormData()
  form.append('file', new File(['x'], 'x'))
  const [bytes, type] = await written(form)
  for (const length of [0, 10, 80, bytes.length - 6]) expect(formParts(bytes.subarray(0, length), type)).toBeUndefined()
  expect(formParts(bytes, 'multipart/form-data')).toBeUndefined()
})
