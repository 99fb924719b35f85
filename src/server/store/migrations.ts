/*
 * Builds the tables from nothing by an ordered list of steps, each of them SQL text or a function
 * that gets the open database. A step works on what those before it have left, so it uses the
 * names of its own time: `changes` is called `latestChanges` only from the step that renames it.
 * Two function steps go through `rewritten`, which decodes each project's `info`, hands it to a
 * plain function and stores the result; the third, `packDocuments`, moves data into another table.
 * Their order counts, as older projects need categories before these can be put into the project's
 * language.
 */
import { gzipSync } from 'node:zlib'
import type Database from 'better-sqlite3'
import { categoriesIn, newCategories } from '#domain/breakdown'
import { decode, encode } from '#protocol'
import type { ProjectRow, Tables } from './rows'

/**
 * The test of the migrations finds a step by its name, so names have to differ, and a new name has
 * to be changed there, too. A text can hold several statements, whose order matters. The step for
 * words of each day first adds the column, with a default because SQLite demands one for NOT NULL,
 * then subtracts the total before: 1500 after 1200 gives 300. Only then does it delete rows, since
 * a row that goes still serves as the earlier total for the next day.
 */
export interface Step {
  /** What comes by it, for the log. */
  name: string
  /** Text only adds something. What a function does to what is there can't be undone: a copy of all data is made before. */
  run: string | ((database: Database.Database) => void)
}

/** Brings what a column holds, such as documents or settings, into its next form. */
export const rewritten =
  (table: keyof Tables, column: string, next: (value: unknown) => unknown): Step['run'] =>
  (database) => {
    // Names of tables and columns can't be bound as parameters, so they are put into the text;
    // they come from the list of steps, not from input. `table` has to be a name that exists today
    // as well as at the time of the step, while `column` isn't checked by the compiler. `rowid`
    // spares knowing the primary key, but tables WITHOUT ROWID, such as `commentNews` and
    // `textMoves`, can't be rewritten this way.
    const update = database.prepare(`UPDATE ${table} SET ${column} = ? WHERE rowid = ?`)
    // Collects just the numbers of the rows, which stay small even where the column holds whole
    // documents. `all` also finishes this query before the first update: better-sqlite3 refuses to
    // write while a statement is still being iterated. NULL is left out, so neither `decode` nor
    // `next` has to deal with it, and an optional column stays empty where it was empty.
    const rows = database.prepare(`SELECT rowid FROM ${table} WHERE ${column} IS NOT NULL`).pluck().all()
    // Fetches one value at a time, so that only the current one is in memory along with its new
    // form. `pluck` gives the bare text instead of an object with one field.
    const read = database.prepare(`SELECT ${column} FROM ${table} WHERE rowid = ?`).pluck()
    for (const row of rows) {
      // The cast holds for TEXT columns: the tables are STRICT and NULL was left out above. A BLOB
      // column would give a Buffer here, so this isn't for packed data.
      const text = read.get(row) as string
      // What `next` returns replaces the whole value, so it has to carry along every field that it
      // doesn't change. If decoding or `next` throws, the error leaves the step, and the rows
      // after this one aren't reached.
      const written = encode(next(decode(text)))
      // Compares texts, not values. A project without a language comes back from
      // `withCategoriesInItsLanguage` as the very same value, so its row is normally not written
      // at all. A value that merely encodes differently than before, say with its keys in another
      // order, is written again, which changes nothing in what it says.
      if (written !== text) update.run(written, row)
    }
  }

/**
 * Copies each snapshot's document in compressed form into a table of its own and then drops the
 * column it came from. Rows of `snapshots` become small by that, and listing them no longer
 * touches the documents. `document` was NOT NULL, so each snapshot gets exactly one packed row. As
 * this can't be undone by a later step without reading everything back, it is a function and not
 * text.
 */
function packDocuments(database: Database.Database): void {
  // The id is primary key and reference at once: a snapshot can't have two documents, and its
  // document is deleted along with it. The key also serves as the index by which SQLite finds the
  // row on such a deletion; other references need an index of their own for that, as SQLite makes
  // none for them. STRICT makes `packed` refuse plain text, so a document that was left
  // uncompressed by mistake would fail on insert.
  database.exec(`
    CREATE TABLE snapshotDocuments (
      id TEXT PRIMARY KEY REFERENCES snapshots ON DELETE CASCADE,
      packed BLOB NOT NULL
    ) STRICT;
  `)
  // Prepared after the ids would do as well, but it has to be before the column is dropped, since
  // SQLite checks the names when a statement is prepared.
  const read = database.prepare('SELECT document FROM snapshots WHERE id = ?').pluck()
  // Names no columns, so the values have to come in the order of the table just created: id, then
  // packed.
  const write = database.prepare('INSERT INTO snapshotDocuments VALUES (?, ?)')
  // Reads only ids, and all of them before the first insert, for the same reasons as in
  // `rewritten`: documents are loaded singly, and no query is open while something is written.
  const ids = database.prepare('SELECT id FROM snapshots').pluck().all()
  // The text is compressed as UTF-8, so whoever reads it has to unpack it and decode it as such.
  // Level 3 is quicker than zlib's default and packs a little less tightly. The level isn't needed
  // for unpacking, so rows written with another one can be read in the same way.
  for (const id of ids) write.run(id, gzipSync(read.get(id) as string, { level: 3 }))
  // Has to come last, because the loop above still reads from this column. SQLite drops a column
  // only if no index or key uses it; the unique index on snapshots covers `draftId` and
  // `changeId`, so `document` is free to go.
  database.exec('ALTER TABLE snapshots DROP COLUMN document')
}

/** Projects from before there were breakdowns begin with the usual categories. */
function withCategories(value: unknown): unknown {
  // The cast checks nothing at run time: the value has to have `settings.production.tags`, or
  // reading it throws and the step fails. `settings` is taken out so that the rest of `info` can
  // be passed on untouched, including fields that the type of today doesn't know.
  const { settings, ...info } = value as ProjectRow['info']
  const { production } = settings
  // Having no category at all is the only sign that is looked at. A project with the single
  // category `boats` counts as having its own and gets none of the usual ones; one with empty
  // `tags` gets them, whatever stands in its `tagOrder`.
  const isNew = Object.keys(production.tags).length === 0
  // Copies each level instead of changing the decoded value. Spreading `false` adds nothing, so
  // `production` keeps its content if there were categories; otherwise the new fields come last
  // and win over the empty ones. `newCategories` gets the time of this run and no language:
  // putting names into the project's language is left to a later step. `settings` now stands last
  // in `info`, so even an unchanged project can encode to another text and be written again.
  return { ...info, settings: { ...settings, production: { ...production, ...(isNew && newCategories(Date.now())) } } }
}

/** Papers became French before the names of the usual categories did. */
function withCategoriesInItsLanguage(value: unknown): unknown {
  // Takes `info` apart as `withCategories` does, with the same demand on its form. That step
  // stands earlier in the list, so projects that had no categories have already been through it
  // when this one runs.
  const { settings, ...info } = value as ProjectRow['info']
  const { production } = settings
  // `tagOrder` isn't taken out here and stays as it is in `production`. It lists the keys of
  // `tags`, so the translated categories have to keep the keys they had, or the order would point
  // to nothing.
  const { tags, language } = production
  // Without a language, or with an empty one, the value itself goes back and not a copy. Its keys
  // keep their order, so `rewritten` gets the same text again and leaves the row alone.
  if (!language) return value
  // Only `tags` is replaced, and it stands after the spread so that it wins over the old one. In a
  // project with the language 'fr', the category `cast` with the label 'Cast' gets the label
  // 'Rôles', while its id and its kind remain, so whatever refers to the category by its id still
  // finds it.
  return { ...info, settings: { ...settings, production: { ...production, tags: categoriesIn(tags, language) } } }
}

/**
 * The steps from an empty file to today's tables and what stands in them; each runs once, in order, and is never changed
 * afterwards. A database keeps the number of its last one, so a new one comes at the end. Columns are named like the
 * fields of their records; which of them hold Transit text stands in `columns.ts`.
 */
export const migrations: readonly Step[] = [
  {
    name: 'accounts, works, drafts and who has a share in them',
    run: `
  CREATE TABLE accounts (
    id TEXT PRIMARY KEY,
    email TEXT NOT NULL UNIQUE COLLATE NOCASE,
    name TEXT,
    passwordHash TEXT,
    createdAt INTEGER NOT NULL,
    image TEXT,
    settings TEXT NOT NULL,
    info TEXT NOT NULL
  ) STRICT;

  CREATE TABLE sessions (
    id TEXT PRIMARY KEY,
    tokenHash TEXT NOT NULL UNIQUE,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    days INTEGER NOT NULL,
    signedInAt INTEGER NOT NULL,
    lastActiveAt INTEGER NOT NULL,
    expiresAt INTEGER NOT NULL,
    unlockedUntil INTEGER,
    endedAt INTEGER
  ) STRICT;
  CREATE INDEX sessionsOfAccount ON sessions (accountId);

  CREATE TABLE oneTimeTokens (
    id TEXT PRIMARY KEY,
    kind TEXT NOT NULL,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    expiresAt INTEGER NOT NULL,
    data TEXT NOT NULL
  ) STRICT;

  CREATE TABLE projects (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    kind TEXT NOT NULL,
    ownerId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    teamId TEXT,
    createdAt INTEGER NOT NULL,
    archivedAt INTEGER,
    deletedAt INTEGER,
    info TEXT NOT NULL
  ) STRICT;

  CREATE TABLE folders (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    projectId TEXT NOT NULL REFERENCES projects ON DELETE CASCADE,
    parentId TEXT REFERENCES folders
  ) STRICT;
  CREATE INDEX foldersOfProject ON folders (projectId);

  CREATE TABLE scripts (
    id TEXT PRIMARY KEY,
    title TEXT NOT NULL,
    ownerId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    createdBy TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    lastUpdated INTEGER NOT NULL,
    archivedAt INTEGER,
    deletedAt INTEGER,
    projectId TEXT REFERENCES projects ON DELETE SET NULL,
    folderId TEXT REFERENCES folders ON DELETE SET NULL,
    mainDraftId TEXT NOT NULL,
    info TEXT NOT NULL
  ) STRICT;
  CREATE INDEX scriptsOfProject ON scripts (projectId);
  CREATE INDEX scriptsOfOwner ON scripts (ownerId);

  CREATE TABLE drafts (
    id TEXT PRIMARY KEY,
    scriptId TEXT NOT NULL REFERENCES scripts ON DELETE CASCADE,
    name TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    creatorId TEXT NOT NULL,
    lastEditedAt INTEGER NOT NULL,
    archivedAt INTEGER,
    shared INTEGER NOT NULL,
    branchVersion INTEGER,
    branchScope TEXT,
    mergedAt INTEGER,
    trackingBaseId TEXT,
    options TEXT NOT NULL,
    settings TEXT NOT NULL
  ) STRICT;
  CREATE INDEX draftsOfScript ON drafts (scriptId);

  CREATE TABLE changes (
    version INTEGER PRIMARY KEY AUTOINCREMENT,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    previous INTEGER NOT NULL,
    messageId TEXT NOT NULL,
    accountId TEXT NOT NULL,
    time INTEGER NOT NULL,
    ops TEXT NOT NULL
  ) STRICT;
  CREATE INDEX changesOfDraft ON changes (draftId, version);
  CREATE UNIQUE INDEX changesByMessage ON changes (draftId, messageId);

  CREATE TABLE heads (
    id TEXT PRIMARY KEY REFERENCES drafts ON DELETE CASCADE,
    version INTEGER NOT NULL,
    document TEXT NOT NULL
  ) STRICT;

  CREATE TABLE snapshots (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    changeId INTEGER NOT NULL,
    previousId TEXT,
    createdAt INTEGER NOT NULL,
    authorId TEXT,
    info TEXT NOT NULL,
    document TEXT NOT NULL
  ) STRICT;
  CREATE UNIQUE INDEX snapshotsOfDraft ON snapshots (draftId, changeId);

  CREATE TABLE memberships (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    role TEXT NOT NULL,
    color TEXT,
    projectId TEXT REFERENCES projects ON DELETE CASCADE,
    scriptId TEXT REFERENCES scripts ON DELETE CASCADE,
    draftId TEXT REFERENCES drafts ON DELETE CASCADE,
    createdAt INTEGER NOT NULL,
    removedAt INTEGER
  ) STRICT;
  CREATE INDEX membershipsOfAccount ON memberships (accountId);
  CREATE INDEX membershipsOfProject ON memberships (projectId);
  CREATE INDEX membershipsOfScript ON memberships (scriptId);
  CREATE INDEX membershipsOfDraft ON memberships (draftId);

  CREATE TABLE invitations (
    id TEXT PRIMARY KEY,
    token TEXT NOT NULL UNIQUE,
    inviterId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    email TEXT COLLATE NOCASE,
    projectId TEXT REFERENCES projects ON DELETE CASCADE,
    scriptId TEXT REFERENCES scripts ON DELETE CASCADE,
    draftId TEXT REFERENCES drafts ON DELETE CASCADE,
    createdAt INTEGER NOT NULL,
    revokedAt INTEGER,
    options TEXT NOT NULL
  ) STRICT;
  CREATE INDEX invitationsByEmail ON invitations (email);
  CREATE TABLE acceptances (
    id TEXT PRIMARY KEY,
    invitationId TEXT NOT NULL REFERENCES invitations ON DELETE CASCADE,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    acceptedAt INTEGER NOT NULL,
    UNIQUE (invitationId, accountId)
  ) STRICT;

  CREATE TABLE recoveries (
    id TEXT PRIMARY KEY,
    reference TEXT NOT NULL,
    accountId TEXT NOT NULL,
    reason TEXT NOT NULL,
    time INTEGER NOT NULL,
    data TEXT NOT NULL
  ) STRICT;
  `,
  },
  {
    name: 'which emails an account wants',
    run: `ALTER TABLE accounts ADD COLUMN preferences TEXT;`,
  },
  {
    name: 'whether an address is confirmed',
    run: `ALTER TABLE accounts ADD COLUMN confirmedAt INTEGER;`,
  },
  {
    name: 'the history of a status, and API keys',
    run: `
  CREATE TABLE statusHistory (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    scriptId TEXT NOT NULL REFERENCES scripts ON DELETE CASCADE,
    authorId TEXT NOT NULL,
    time INTEGER NOT NULL,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX statusHistoryOfScript ON statusHistory (scriptId);

  CREATE TABLE apiKeys (
    id TEXT PRIMARY KEY,
    keyHash TEXT NOT NULL UNIQUE,
    projectId TEXT NOT NULL REFERENCES projects ON DELETE CASCADE,
    label TEXT,
    createdAt INTEGER NOT NULL,
    lastUsedAt INTEGER,
    revokedAt INTEGER
  ) STRICT;
  CREATE INDEX apiKeysOfProject ON apiKeys (projectId);
  `,
  },
  {
    name: 'templates',
    run: `
  CREATE TABLE templates (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    name TEXT NOT NULL,
    kind TEXT NOT NULL,
    shareToken TEXT NOT NULL UNIQUE,
    createdAt INTEGER NOT NULL,
    archivedAt INTEGER,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX templatesOfAccount ON templates (accountId);
  `,
  },
  {
    name: 'indexes for what is deleted with something else',
    run: `
  CREATE INDEX scriptsInFolder ON scripts (folderId);
  CREATE INDEX foldersInFolder ON folders (parentId);
  CREATE INDEX invitationsByInviter ON invitations (inviterId);
  CREATE INDEX invitationsToProject ON invitations (projectId);
  CREATE INDEX invitationsToScript ON invitations (scriptId);
  CREATE INDEX invitationsToDraft ON invitations (draftId);
  CREATE INDEX acceptancesOfAccount ON acceptances (accountId);
  CREATE INDEX recoveriesOfAccount ON recoveries (accountId);
  `,
  },
  {
    name: 'a second factor, and accounts with other providers',
    run: `
  ALTER TABLE accounts ADD COLUMN twoFactor TEXT;
  CREATE TABLE identities (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    provider TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    UNIQUE (accountId, provider)
  ) STRICT;
  `,
  },
  {
    name: 'whose API key it is',
    run: `
  ALTER TABLE apiKeys ADD COLUMN makerId TEXT REFERENCES accounts ON DELETE CASCADE;
  UPDATE apiKeys SET makerId = (SELECT ownerId FROM projects WHERE id = projectId);
  CREATE INDEX apiKeysOfMaker ON apiKeys (makerId);
  `,
  },
  {
    name: 'what changed since the snapshot before',
    run: `
  CREATE TABLE snapshotChanges (
    id TEXT PRIMARY KEY REFERENCES snapshots ON DELETE CASCADE,
    data TEXT NOT NULL
  ) STRICT;
  `,
  },
  {
    name: 'invitations that wait for a confirmed address',
    run: `ALTER TABLE invitations ADD COLUMN letterWaits INTEGER;`,
  },
  {
    name: 'decisions of a merge',
    run: `
  CREATE TABLE mergeDecisions (
    id TEXT PRIMARY KEY REFERENCES drafts ON DELETE CASCADE,
    data TEXT NOT NULL
  ) STRICT;
  `,
  },
  {
    name: 'comments',
    run: `
  CREATE TABLE comments (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    parentId TEXT REFERENCES comments ON DELETE CASCADE,
    author TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    editedAt INTEGER,
    resolvedAt INTEGER,
    deletedAt INTEGER,
    private INTEGER NOT NULL,
    heldBack INTEGER NOT NULL,
    snapshotId TEXT,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX commentsOfDraft ON comments (draftId);
  CREATE INDEX commentsOfThread ON comments (parentId);
  CREATE TABLE commentNews (
    commentId TEXT NOT NULL REFERENCES comments ON DELETE CASCADE,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    PRIMARY KEY (accountId, commentId)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX newsOfComment ON commentNews (commentId);
  CREATE TABLE commentTags (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    name TEXT NOT NULL,
    color TEXT
  ) STRICT;
  CREATE INDEX commentTagsOfDraft ON commentTags (draftId);
  CREATE TABLE textMoves (
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    fromId TEXT NOT NULL,
    toId TEXT NOT NULL,
    PRIMARY KEY (draftId, fromId, toId)
  ) STRICT, WITHOUT ROWID;
  `,
  },
  {
    name: 'reviews and notifications',
    run: `
  CREATE TABLE reviews (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    snapshotId TEXT NOT NULL REFERENCES snapshots ON DELETE CASCADE,
    ownerId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    reviewerId TEXT REFERENCES accounts ON DELETE SET NULL,
    email TEXT COLLATE NOCASE,
    token TEXT NOT NULL UNIQUE,
    createdAt INTEGER NOT NULL,
    completedAt INTEGER,
    removedAt INTEGER,
    hiddenAt INTEGER,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX reviewsOfDraft ON reviews (draftId);
  CREATE INDEX reviewsOfSnapshot ON reviews (snapshotId);
  CREATE INDEX reviewsOfOwner ON reviews (ownerId);
  CREATE INDEX reviewsOfReviewer ON reviews (reviewerId);
  CREATE INDEX reviewsByEmail ON reviews (email);
  ALTER TABLE comments ADD COLUMN reviewId TEXT REFERENCES reviews ON DELETE SET NULL;
  CREATE INDEX commentsOfReview ON comments (reviewId);
  CREATE TABLE notifications (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    subject TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    seen INTEGER NOT NULL,
    bookmarked INTEGER NOT NULL,
    archived INTEGER NOT NULL,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX notificationsOfAccount ON notifications (accountId, archived, createdAt);
  CREATE INDEX notificationsBySubject ON notifications (subject, accountId);
  `,
  },
  {
    name: 'the log of actions',
    run: `
  CREATE TABLE auditLog (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    accountId TEXT NOT NULL,
    time INTEGER NOT NULL,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX auditLogOfDraft ON auditLog (draftId, time);
  `,
  },
  {
    name: 'numbers of versions that an older copy of the data skips',
    run: `CREATE TABLE skippedVersions (after INTEGER PRIMARY KEY, upTo INTEGER NOT NULL) STRICT;`,
  },
  {
    name: 'documents of snapshots are packed, in a table of their own',
    run: packDocuments,
  },
  {
    name: 'older changes are packed',
    run: `
  ALTER TABLE changes RENAME TO latestChanges;
  CREATE TABLE packedChanges (
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    first INTEGER NOT NULL,
    last INTEGER NOT NULL,
    packed BLOB NOT NULL,
    PRIMARY KEY (draftId, last)
  ) STRICT;
  `,
  },
  {
    name: 'indexes for the shares of an account',
    run: `
  DROP INDEX membershipsOfAccount;
  CREATE INDEX membershipsOfAccountByScript ON memberships (accountId, scriptId);
  CREATE INDEX membershipsOfAccountByProject ON memberships (accountId, projectId);
  CREATE INDEX membershipsOfAccountByDraft ON memberships (accountId, draftId);
  `,
  },
  {
    name: 'categories for the breakdown of older projects',
    run: rewritten('projects', 'info', withCategories),
  },
  {
    name: 'contacts',
    run: `
  CREATE TABLE contacts (
    id TEXT PRIMARY KEY,
    project TEXT NOT NULL REFERENCES projects ON DELETE CASCADE,
    name TEXT NOT NULL,
    email TEXT,
    phoneNumber TEXT,
    description TEXT
  ) STRICT;
  CREATE INDEX contactsOfProject ON contacts (project);
  `,
  },
  {
    name: 'recordings of table reads',
    run: `
  CREATE TABLE recordings (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    scriptId TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    state TEXT NOT NULL,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX recordingsOfDraft ON recordings (draftId, createdAt);
  CREATE INDEX recordingsOfScript ON recordings (scriptId);
  `,
  },
  {
    name: 'templates of call sheets',
    run: `
  CREATE TABLE callSheetTemplates (
    id TEXT PRIMARY KEY,
    scriptId TEXT NOT NULL REFERENCES scripts ON DELETE CASCADE,
    title TEXT NOT NULL,
    layoutText TEXT NOT NULL,
    dayId TEXT,
    createdAt INTEGER NOT NULL,
    ownId TEXT
  ) STRICT;
  CREATE INDEX callSheetTemplatesOfScript ON callSheetTemplates (scriptId);
  `,
  },
  {
    name: 'writing days',
    run: `
  CREATE TABLE writingDays (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    day TEXT NOT NULL
  ) STRICT;
  CREATE INDEX writingDaysOfAccount ON writingDays (accountId, day);
  `,
  },
  {
    name: 'distributions',
    run: `
  CREATE TABLE distributionGroups (
    id TEXT PRIMARY KEY,
    project TEXT NOT NULL REFERENCES projects ON DELETE CASCADE,
    name TEXT NOT NULL,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX distributionGroupsOfProject ON distributionGroups (project);
  CREATE TABLE distributions (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    scriptId TEXT NOT NULL,
    fileId TEXT NOT NULL,
    sender TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    sentAt INTEGER,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX distributionsOfDraft ON distributions (draftId, createdAt);
  CREATE TABLE distributionLinks (
    id TEXT PRIMARY KEY,
    distributionId TEXT NOT NULL REFERENCES distributions ON DELETE CASCADE,
    sender TEXT NOT NULL,
    email TEXT NOT NULL,
    sentAt INTEGER,
    downloadedAt INTEGER
  ) STRICT;
  CREATE INDEX linksOfDistribution ON distributionLinks (distributionId);
  CREATE INDEX linksOfSender ON distributionLinks (sender, sentAt);
  `,
  },
  {
    name: 'organizations, teams and assignments',
    run: `
  CREATE TABLE organizations (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    kind TEXT NOT NULL,
    createdAt INTEGER NOT NULL
  ) STRICT;
  CREATE TABLE organizationAdmins (
    id TEXT PRIMARY KEY,
    organizationId TEXT NOT NULL REFERENCES organizations ON DELETE CASCADE,
    email TEXT NOT NULL COLLATE NOCASE,
    accountId TEXT REFERENCES accounts ON DELETE CASCADE,
    createdAt INTEGER NOT NULL,
    UNIQUE (organizationId, email)
  ) STRICT;
  CREATE INDEX organizationAdminsByAccount ON organizationAdmins (accountId);
  CREATE INDEX organizationAdminsByEmail ON organizationAdmins (email);
  CREATE TABLE teams (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    organizationId TEXT REFERENCES organizations ON DELETE CASCADE,
    isGroup INTEGER NOT NULL,
    createdAt INTEGER NOT NULL,
    settings TEXT NOT NULL,
    templateIds TEXT NOT NULL
  ) STRICT;
  CREATE INDEX teamsOfOrganization ON teams (organizationId);
  CREATE TABLE teamMembers (
    id TEXT PRIMARY KEY,
    teamId TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
    email TEXT NOT NULL COLLATE NOCASE,
    accountId TEXT REFERENCES accounts ON DELETE CASCADE,
    isAdmin INTEGER NOT NULL,
    createdAt INTEGER NOT NULL,
    UNIQUE (teamId, email)
  ) STRICT;
  CREATE INDEX teamMembersByAccount ON teamMembers (accountId);
  CREATE INDEX teamMembersByEmail ON teamMembers (email);
  ALTER TABLE accounts ADD COLUMN ownerTeamId TEXT REFERENCES teams ON DELETE SET NULL;
  CREATE INDEX accountsOfTeam ON accounts (ownerTeamId);
  CREATE TABLE assignments (
    id TEXT PRIMARY KEY,
    title TEXT NOT NULL,
    classroomId TEXT NOT NULL REFERENCES teams ON DELETE CASCADE,
    kind TEXT,
    ownerId TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    closedAt INTEGER,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX assignmentsOfClassroom ON assignments (classroomId);
  CREATE TABLE assignmentMembers (
    id TEXT PRIMARY KEY,
    assignmentId TEXT NOT NULL REFERENCES assignments ON DELETE CASCADE,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    isTeacher INTEGER NOT NULL,
    createdAt INTEGER NOT NULL,
    UNIQUE (assignmentId, accountId)
  ) STRICT;
  CREATE INDEX assignmentMembersByAccount ON assignmentMembers (accountId);
  CREATE TABLE submissions (
    id TEXT PRIMARY KEY,
    assignmentId TEXT NOT NULL REFERENCES assignments ON DELETE CASCADE,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    scriptId TEXT REFERENCES scripts ON DELETE CASCADE,
    projectId TEXT REFERENCES projects ON DELETE CASCADE,
    createdAt INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX submissionsOfAssignment ON submissions (assignmentId);
  CREATE INDEX submissionsByAccount ON submissions (accountId);
  CREATE INDEX submissionsOfScript ON submissions (scriptId);
  CREATE INDEX submissionsOfProject ON submissions (projectId);
  `,
  },
  {
    name: 'what students of an assignment begin with',
    run: `
  CREATE TABLE handouts (
    id TEXT PRIMARY KEY,
    assignmentId TEXT REFERENCES assignments ON DELETE SET NULL,
    scriptId TEXT REFERENCES scripts ON DELETE CASCADE,
    projectId TEXT REFERENCES projects ON DELETE CASCADE,
    source TEXT NOT NULL,
    createdAt INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX handoutsOfAssignment ON handouts (assignmentId);
  CREATE INDEX handoutsOfScript ON handouts (scriptId);
  CREATE INDEX handoutsOfProject ON handouts (projectId);
  ALTER TABLE invitations ADD COLUMN accountId TEXT REFERENCES accounts ON DELETE CASCADE;
  ALTER TABLE invitations ADD COLUMN assignmentId TEXT REFERENCES assignments ON DELETE CASCADE;
  CREATE INDEX invitationsOfAccount ON invitations (accountId);
  CREATE INDEX invitationsOfAssignment ON invitations (assignmentId);
  `,
  },
  {
    name: 'a second file for each reader',
    run: 'ALTER TABLE distributionLinks ADD COLUMN fileId TEXT',
  },
  {
    name: 'seats of a team',
    run: 'ALTER TABLE teams ADD COLUMN seatLimit INTEGER;',
  },
  {
    name: 'the writing month',
    run: `
  ALTER TABLE writingDays ADD COLUMN words INTEGER NOT NULL DEFAULT 0;
  CREATE TABLE monthDays (
    id TEXT PRIMARY KEY,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    scriptId TEXT NOT NULL REFERENCES scripts ON DELETE CASCADE,
    day TEXT NOT NULL,
    total INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX monthDaysOfAccount ON monthDays (accountId, scriptId, day);
  CREATE INDEX monthDaysOfScript ON monthDays (scriptId);
  `,
  },
  {
    name: 'invitations to a team',
    run: `
  ALTER TABLE invitations ADD COLUMN teamId TEXT REFERENCES teams ON DELETE CASCADE;
  CREATE INDEX invitationsToTeam ON invitations (teamId) WHERE teamId IS NOT NULL;
  `,
  },
  {
    name: 'words of each day in the writing month',
    run: `
  ALTER TABLE monthDays ADD COLUMN words INTEGER NOT NULL DEFAULT 0;
  UPDATE monthDays SET words = total - coalesce((
    SELECT earlier.total FROM monthDays AS earlier
    WHERE earlier.accountId = monthDays.accountId AND earlier.scriptId = monthDays.scriptId
      AND earlier.day < monthDays.day
    ORDER BY earlier.day DESC LIMIT 1
  ), 0);
  DELETE FROM monthDays WHERE day = '';
  `,
  },
  {
    name: 'works that were handed in',
    run: `
  CREATE TABLE handedInWorks (
    id TEXT PRIMARY KEY,
    assignmentId TEXT REFERENCES assignments ON DELETE SET NULL,
    accountId TEXT NOT NULL REFERENCES accounts ON DELETE CASCADE,
    scriptId TEXT REFERENCES scripts ON DELETE CASCADE,
    projectId TEXT REFERENCES projects ON DELETE CASCADE,
    wasTheirs INTEGER NOT NULL,
    createdAt INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX handedInForAssignment ON handedInWorks (assignmentId);
  CREATE INDEX handedInByAccount ON handedInWorks (accountId);
  CREATE INDEX handedInScripts ON handedInWorks (scriptId);
  CREATE INDEX handedInProjects ON handedInWorks (projectId);
  INSERT INTO handedInWorks
    SELECT id, assignmentId, accountId, scriptId, projectId, (SELECT ownerId FROM assignments WHERE id = assignmentId) IN (
      SELECT ownerId FROM scripts WHERE id = scriptId UNION SELECT ownerId FROM projects WHERE id = projectId
    ), createdAt FROM submissions;
  `,
  },
  {
    name: 'emails that wait',
    run: `
  CREATE TABLE mails (
    id TEXT PRIMARY KEY,
    sealed TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    worthUntil INTEGER NOT NULL,
    tries INTEGER NOT NULL,
    nextTryAt INTEGER NOT NULL,
    failedAt INTEGER
  ) STRICT;
  CREATE INDEX mailsByTry ON mails (nextTryAt) WHERE failedAt IS NULL;
  ALTER TABLE distributionLinks ADD COLUMN mailId TEXT;
  `,
  },
  {
    name: 'with which email an invitation went out',
    run: 'ALTER TABLE invitations ADD COLUMN mailId TEXT',
  },
  {
    name: 'versions that left as files',
    run: `
  CREATE TABLE exportedVersions (
    id TEXT PRIMARY KEY,
    draftId TEXT NOT NULL REFERENCES drafts ON DELETE CASCADE,
    changeId INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX exportedVersionsOfDraft ON exportedVersions (draftId, changeId);
  `,
  },
  {
    name: 'works that are begun and not yet handed in',
    run: `
  ALTER TABLE submissions ADD COLUMN handedInAt INTEGER;
  UPDATE submissions SET handedInAt = createdAt;
  `,
  },
  {
    name: 'names of deleted accounts',
    run: 'CREATE TABLE formerAccounts (id TEXT PRIMARY KEY, name TEXT NOT NULL) STRICT;',
  },
  {
    name: 'the usual categories in the language of their project',
    run: rewritten('projects', 'info', withCategoriesInItsLanguage),
  },
  {
    name: 'what waits for those who are yet to come into a class',
    run: `
  CREATE TABLE awaitedStudents (
    id TEXT PRIMARY KEY,
    assignmentId TEXT NOT NULL REFERENCES assignments ON DELETE CASCADE,
    placeId TEXT NOT NULL REFERENCES teamMembers ON DELETE CASCADE,
    UNIQUE (assignmentId, placeId)
  ) STRICT;
  CREATE INDEX awaitedStudentsByPlace ON awaitedStudents (placeId);
  `,
  },
]
