export { renderOutline, renderPdf } from './render-pdf'
export type { PdfOptions, PdfRequest } from './request'
