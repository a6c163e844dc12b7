/*
 * Cuts a text at the addresses found in it; a link shows its address as written but leads to the
 * normalized one.
 */
import Link from '@mui/material/Link';
import { findUrlSpansInText, normalizeLinkUrl } from '../../base/text/urls.ts';
import { useOutsideLink } from './use_outside_link.tsx';

/** A text whose web addresses can be opened. */
export function LinkedText({ text }: { readonly text: string }) {
  const openLink = useOutsideLink();
  // The slices below need spans that are sorted by `start` and do not overlap.
  const spans = findUrlSpansInText(text);
  return (
    <>
      {spans.map(({ start, end, url }, index) => (
        <span key={start}>
          {text.slice(spans[index - 1]?.end ?? 0, start)}
          <Link href={normalizeLinkUrl(url)} onClick={openLink} style={{ overflowWrap: 'anywhere' }}>
            {text.slice(start, end)}
          </Link>
        </span>
      ))}
      {text.slice(spans.at(-1)?.end ?? 0)}
    </>
  );
}
