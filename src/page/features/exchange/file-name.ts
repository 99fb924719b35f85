const plain = (text: string) => text.replace(/[^\p{L}\p{N}_-]/gu, '_')

/** A name that every file system takes: the script's title, and what tells this version from others. */
export const exportFileName = (title: string, version = ''): string =>
  [title, version]
    .filter((part) => part.trim() !== '')
    .map((part) => plain(part.trim()))
    .join('-')
    .replace(/_{2,}/g, '_') || 'Untitled'
