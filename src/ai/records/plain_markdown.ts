import { findUrlSpansInText } from '../../base/text/urls.ts';
import { escapeLineStarts, escapeMarkdown } from '../../richtext/export/markdown_text.ts';

/**
 * Escapes what the user has written, so that it is shown as it is among Markdown: a*b*c is a password, not an emphasis.
 */
export function plainMarkdown(text: string): string {
  let end = 0;
  let markdown = '';
  for (const span of findUrlSpansInText(text)) {
    // Nothing can be escaped within an address.
    const address = /^http/i.test(span.url) ? `<${span.url}>` : escapeMarkdown(span.url);
    markdown += escapeMarkdown(text.slice(end, span.start)) + address;
    end = span.end;
  }
  return escapeLineStarts(markdown + escapeMarkdown(text.slice(end)));
}
