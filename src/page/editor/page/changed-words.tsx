import { wordDiff } from '#domain/operations'

/** What is other in the second text, word by word. */
export const ChangedWords = ({ before, after }: { before: string; after: string }) =>
  wordDiff(before, after).map(([side, text], index) =>
    side < 0 ? (
      <del key={index} className="changemark-del by-kind">
        {text}
      </del>
    ) : side > 0 ? (
      <ins key={index} className="changemark-ins by-kind">
        {text}
      </ins>
    ) : (
      text
    ),
  )
