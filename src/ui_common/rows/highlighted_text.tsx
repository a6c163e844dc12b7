import { Fragment } from 'react';
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import styles from './highlighted_text.module.css';

interface HighlightedTextProps {
  readonly text: string;
  readonly query: string;
  /** Whether each word of the query is looked for by itself. */
  readonly splitQuery?: boolean;
}

/** Longer texts are cut: a row has no room for them. */
const mostShown = 1000;

/** A search result with what was found in it. Looks like the text around it. */
export function HighlightedText({ text: wholeText, query, splitQuery = false }: HighlightedTextProps) {
  const text = wholeText.length > mostShown ? `${wholeText.slice(0, mostShown)}…` : wholeText;
  const ranges = new KeywordMatcher(query, { splitWords: splitQuery }).findRanges(text);
  return (
    <>
      {ranges.map(({ start, end }, index) => (
        <Fragment key={start}>
          {text.slice(ranges[index - 1]?.end ?? 0, start)}
          <mark className={styles.match}>{text.slice(start, end)}</mark>
        </Fragment>
      ))}
      {text.slice(ranges.at(-1)?.end ?? 0)}
    </>
  );
}
