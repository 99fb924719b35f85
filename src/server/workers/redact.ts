import { decode, encode, redact } from '#protocol'

/** A written report without anything that opens a door. */
export const withoutSecrets = (report: Uint8Array): Uint8Array =>
  Buffer.from(encode(redact(decode(Buffer.from(report).toString()))))
