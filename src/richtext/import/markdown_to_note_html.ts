/*
 * Turns Markdown or plain text into the HTML of a note. Markdown is rendered with raw HTML let
 * through, and the result goes through externalHtmlToNoteHtml; where that returns an empty string,
 * the text is kept as plain paragraphs instead.
 */
import MarkdownIt from 'markdown-it';
import cjkFriendly from 'markdown-it-cjk-friendly';
import emojis from 'markdown-it-emoji/lib/data/full.mjs';
import { escapeStrictly } from '../html/html_text.ts';
import { externalHtmlToNoteHtml } from './foreign_html.ts';

const emojiOf = new Map(Object.entries(emojis));

/** Without the plugin, "**注意：**内容" would show its asterisks: the rules of Markdown expect blanks between words. */
const renderer = new MarkdownIt({ html: true }).use(cjkFriendly);
// By default markdown-it percent-encodes addresses and rewrites host names, so links would come
// back different from how they were written.
renderer.normalizeLink = address => address;
renderer.normalizeLinkText = address => address;
// Names of emojis are replaced before escaping. An unknown name stays as written, with its colons.
renderer.renderer.rules.text = (tokens, index) =>
  escapeStrictly(
    (tokens[index]?.content ?? '').replace(
      /:([a-z0-9_+-]+):/g,
      (written, name) => emojiOf.get(name) ?? written,
    ),
  );

const emptyNote = '<p><br></p>';

export function markdownToNoteHtml(markdown: string): string {
  const text = markdown.replaceAll('\r\n', '\n').trim();
  if (text === '') return emptyNote;
  return externalHtmlToNoteHtml(renderer.render(text)) || plainTextToNoteHtml(text);
}

/** Makes a paragraph of each part between empty lines. */
export function plainTextToNoteHtml(text: string): string {
  const paragraphs = text
    .replaceAll('\r\n', '\n')
    .trimEnd()
    .split(/\n\s*\n/);
  const html = paragraphs
    .map(part => part.trim())
    .filter(part => part !== '')
    .map(part => `<p>${escapeStrictly(part).replaceAll('\n', '<br>')}</p>`);
  return html.join('') || emptyNote;
}
