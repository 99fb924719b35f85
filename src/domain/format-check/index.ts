export * from './fixes'
export { type FormatIssue, type FormatIssueKind, formatIssues } from './issues'
