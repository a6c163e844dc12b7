import { Fragment } from 'react';
import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import styles from './highlighted_text.module.css';

interface HighlightedTextProps {
  readonly text: string;
  readonly query: string;
  /** Looks for each word of the query by itself. */
  readonly splitQuery?: boolean;
}

/** A search result with what was found in it. Looks like the text around it. */
export function HighlightedText({ text, query, splitQuery = false }: HighlightedTextProps) {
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
