import { escapeLineStarts, escapeMarkdown } from '../../richtext/export/markdown_text.ts';

/** What the user has written, to be shown as it is among Markdown: a*b*c is a password, not an emphasis. */
export function plainMarkdown(text: string): string {
  return escapeLineStarts(escapeMarkdown(text));
}
