/*
 * Walks the tree of a note's HTML in document order and collects its text. The walk shares
 * isAtLineStart across all depths, so that nested line elements do not add breaks twice.
 */
import { sanitizeNoteLinkUrl } from '../base/text/urls.ts';
import { pictureText } from './delta/delta_text.ts';
import { type HtmlNode, parseHtml } from './html/html_tree.ts';

const lineElements = new Set(['p', 'div', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'li']);

/** The text of a note as lists and searches show it, a line for each of its lines. Not trimmed. */
export function noteHtmlToPlainText(html: string): string {
  const parts: string[] = [];
  let isAtLineStart = true;
  const add = (text: string) => {
    if (text === '') return;
    parts.push(text);
    isAtLineStart = text.endsWith('\n');
  };
  const walk = (node: HtmlNode) => {
    if (typeof node === 'string') {
      add(node);
    } else if (node.name === 'img') {
      if (sanitizeNoteLinkUrl(node.attributes.src) !== null) add(pictureText);
    } else if (node.name === 'br') {
      add('\n');
    } else if (lineElements.has(node.name)) {
      if (!isAtLineStart) add('\n');
      const partsBefore = parts.length;
      node.children.forEach(walk);
      // An empty paragraph adds no part and still gets its break. One that holds just a line break
      // already ended with it and gets no second.
      if (parts.length === partsBefore || !isAtLineStart) add('\n');
    } else {
      node.children.forEach(walk);
    }
  };
  parseHtml(html).forEach(walk);
  return parts.join('');
}
