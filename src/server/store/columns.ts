/*
 * Keeps one text of column names for each table and has the compiler compare it with the row
 * types, so that a field without a column is an error before anything runs. The stars in these
 * texts are read again at run time to make `transitColumns`. The same splitting of literal types
 * serves `Condition`, which takes a piece of SQL apart and lets it through only if its words are
 * known columns, tables or SQL. None of these type checks leaves anything behind at run time.
 */
import type { Tables } from './rows'

/**
 * Takes the text before the first sign, adds it to `Words` and goes on with the rest: 'id name
 * info*' at ' ' becomes 'id' | 'name' | 'info*'. Collecting in a parameter keeps the recursion in
 * tail position, where TypeScript allows far more rounds, which long lists need. A union is split
 * member by member.
 */
type Split<Text extends string, Sign extends string, Words = never> = Text extends `${infer Word}${Sign}${infer Rest}`
  ? Split<Rest, Sign, Words | Word>
  : Words | Text

/**
 * A field of another type, such as an object or a boolean, needs a star. `undefined` is here so
 * that an optional string or number still counts as plain.
 */
type Plain = string | number | Uint8Array | undefined

/** What has to stand in the list below for the fields of a row. */
type FieldsOf<Row> = { [C in keyof Row & string]-?: Row[C] extends Plain ? C : `${C}*` }[keyof Row & string]

/**
 * Looks both ways, so a column too many shows up as well as one that is missing.
 */
type Difference<A extends string, B extends string> = Exclude<A, B> | Exclude<B, A>

/** The text where nothing in it is wrong, and otherwise a type that nothing has, which says what is. */
type Right<Text extends string, Complaint extends string, Wrong extends string> = [Wrong] extends [never]
  ? Text
  : `${Complaint} ${Wrong}`

/**
 * With 'id data' for a row whose `data` is an object, the difference is 'data*' | 'data', and the
 * error names both. Order doesn't matter to a union, and a name written twice isn't noticed here,
 * only by the test that compares sorted lists.
 */
type Listed<Row, Text extends string> = Right<Text, 'its row differs in', Difference<FieldsOf<Row>, Split<Text, ' '>>>

/**
 * Gives back its argument as it is; the work is in the parameter's type. `const` keeps each text
 * literal, since a mere `string` couldn't be split. A table left out breaks the constraint of `C`,
 * and one that `Tables` doesn't know gets `never`.
 */
const likeRows = <const C extends Record<keyof Tables, string>>(
  columns: { [T in keyof C]: T extends keyof Tables ? Listed<Tables[T], C[T]> : never },
): Record<keyof Tables, string> => columns

/** The columns of each table; those with a star hold Transit text. A test compares them with the database. */
export const columns = likeRows({
  accounts:
    'id email name passwordHash createdAt image settings* info* preferences* confirmedAt twoFactor* ownerTeamId',
  sessions: 'id tokenHash accountId days signedInAt lastActiveAt expiresAt unlockedUntil endedAt',
  oneTimeTokens: 'id kind accountId expiresAt data*',
  projects: 'id name kind ownerId teamId createdAt archivedAt deletedAt info*',
  folders: 'id name projectId parentId',
  scripts: 'id title ownerId createdBy createdAt lastUpdated archivedAt deletedAt projectId folderId mainDraftId info*',
  drafts:
    'id scriptId name createdAt creatorId lastEditedAt archivedAt shared branchVersion branchScope* mergedAt trackingBaseId options* settings*',
  latestChanges: 'version draftId previous messageId accountId time ops*',
  heads: 'id version document*',
  snapshots: 'id draftId changeId previousId createdAt authorId info*',
  memberships: 'id accountId role color projectId scriptId draftId createdAt removedAt',
  invitations:
    'id token inviterId email projectId scriptId draftId createdAt revokedAt options* letterWaits accountId assignmentId teamId mailId',
  acceptances: 'id invitationId accountId acceptedAt',
  recoveries: 'id reference accountId reason time data*',
  statusHistory: 'id scriptId authorId time data*',
  apiKeys: 'id keyHash projectId label createdAt lastUsedAt revokedAt makerId',
  templates: 'id accountId name kind shareToken createdAt archivedAt data*',
  identities: 'id accountId provider createdAt',
  snapshotChanges: 'id data*',
  mergeDecisions: 'id data*',
  comments:
    'id draftId parentId author createdAt editedAt resolvedAt deletedAt private heldBack snapshotId data* reviewId',
  commentNews: 'commentId accountId',
  commentTags: 'id draftId name color',
  textMoves: 'draftId fromId toId',
  reviews: 'id draftId snapshotId ownerId reviewerId email token createdAt completedAt removedAt hiddenAt data*',
  notifications: 'id accountId subject createdAt seen bookmarked archived data*',
  auditLog: 'id draftId accountId time data*',
  snapshotDocuments: 'id packed',
  skippedVersions: 'after upTo',
  packedChanges: 'draftId first last packed',
  contacts: 'id project name email phoneNumber description',
  recordings: 'id draftId scriptId createdAt state data*',
  callSheetTemplates: 'id scriptId title layoutText dayId createdAt ownId',
  writingDays: 'id accountId day words',
  distributionGroups: 'id project name data*',
  distributions: 'id draftId scriptId fileId sender createdAt sentAt data*',
  distributionLinks: 'id distributionId sender email sentAt downloadedAt fileId mailId',
  organizations: 'id name kind createdAt',
  organizationAdmins: 'id organizationId email accountId createdAt',
  teams: 'id name organizationId isGroup createdAt settings* templateIds* seatLimit',
  teamMembers: 'id teamId email accountId isAdmin createdAt',
  assignments: 'id title classroomId kind ownerId createdAt closedAt data*',
  assignmentMembers: 'id assignmentId accountId isTeacher createdAt',
  awaitedStudents: 'id assignmentId placeId',
  submissions: 'id assignmentId accountId scriptId projectId createdAt handedInAt',
  handouts: 'id assignmentId scriptId projectId source createdAt',
  monthDays: 'id accountId scriptId day total words',
  handedInWorks: 'id assignmentId accountId scriptId projectId wasTheirs createdAt',
  mails: 'id sealed createdAt worthUntil tries nextTryAt failedAt',
  exportedVersions: 'id draftId changeId',
  formerAccounts: 'id name',
})

/**
 * An empty array makes `flatMap` drop a plain column, so 'id draftId data*' gives a set of `data`
 * alone, without its star.
 */
const inTransit = (text: string): ReadonlySet<string> =>
  new Set(text.split(' ').flatMap((column) => (column.endsWith('*') ? column.slice(0, -1) : [])))

/** Those that hold Transit text. */
export const transitColumns = Object.fromEntries(
  Object.entries(columns).map(([table, text]) => [table, inTransit(text)]),
) as Record<keyof Tables, ReadonlySet<string>>

/**
 * Goes table by table, because `keyof` of a union of rows would leave only the columns that all of
 * them share.
 */
type ColumnOf<T extends keyof Tables> = { [K in T]: keyof Tables[K] & string }[T]

/** What SQL itself says is written in capitals, but for these. */
type Usual = 'lower' | 'rowid' | 'true'

/** A condition with a SELECT names other tables, too. */
type Known<T extends keyof Tables, Sql extends string> =
  Usual | (Sql extends `${string}SELECT ${string}` ? keyof Tables | ColumnOf<keyof Tables> : ColumnOf<T>)

/**
 * Splits by one sign after another, each time all the pieces so far: 'lower(email) = ?' ends as
 * 'lower', 'email', '=', '?' and an empty piece. Quoted text is split too, so a quoted value with
 * a space in it no longer looks quoted to `Unknown`.
 */
type Words<Sql extends string, Signs = ['\n', ' ', '(', ')', ',', '.', '+']> = Signs extends [
  infer Sign extends string,
  ...infer Others,
]
  ? Words<Split<Sql, Sign>, Others>
  : Sql

/**
 * What equals its own capitals passes: keywords, numbers, '?', '=' and empty pieces. A misspelt
 * 'emial = ?' leaves 'emial', which `Condition` turns into its complaint. `places` is typed as a
 * single '?' for the same reason: three values give '?,?,?', but the condition around them stays a
 * literal that can be checked.
 */
type Unknown<Word extends string, Names> = Word extends Uppercase<Word> | `'${string}'` | Names ? never : Word

/** A place for each of the values of a list. */
export const places = (values: readonly unknown[]) => values.map(() => '?').join() as '?'

/** A condition in SQL that names only what there is; one that is put together of others is `as const`. */
export type Condition<T extends keyof Tables, Sql extends string> = Right<
  Sql,
  'there is no column',
  Unknown<Words<Sql>, Known<T, Sql>>
>
