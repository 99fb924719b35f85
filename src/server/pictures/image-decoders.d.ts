/**
 * Types for the pdf.js image decoders; they add nothing at runtime.
 */
declare module 'pdfjs-dist/legacy/image_decoders/pdf.image_decoders.mjs' {
  export class JpegImage {
    parse(bytes: Uint8Array): void
  }
  export const VerbosityLevel: { ERRORS: number }
  export function setVerbosityLevel(level: number): void
}
