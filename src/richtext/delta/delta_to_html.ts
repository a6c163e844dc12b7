/*
 * Writes a document of inserts as a flat string of HTML. Text and pictures collect in a buffer
 * until a line break arrives; the attributes of that break then choose the element, its styles and
 * the list around it. Before that, empty items right behind another item are turned into plain
 * lines.
 */
import type { JsonObject } from '../../base/text/json_object.ts';
import { escapeNoteHtml, escapeStrictly, indentWidth } from '../html/html_text.ts';
import { type DeltaDocument, type DeltaOperation, imageOf, sanitizeAttributes } from './delta_document.ts';

/** Writes a document as notes are stored: one flat element a line. */
export function deltaToNoteHtml(document: DeltaDocument): string {
  return writeNoteHtml(collapseEmptyListItems(document));
}

/** Makes an empty list item a plain line where it directly follows an item of another kind: there the list was left. */
export function collapseEmptyListItems(document: DeltaDocument): DeltaDocument {
  const endsItem = (operation: DeltaOperation | undefined) =>
    operation?.insert === '\n' && (operation.attributes?.list ?? null) !== null;
  // Looks back into the document as given, not into the result, so of three item breaks in a row
  // the second and the third both become plain lines. Only an insert of exactly one break counts:
  // items joined in one "\n\n" insert stay items.
  return document.map((operation, index) =>
    endsItem(operation) && endsItem(document[index - 1]) ? { insert: '\n' } : operation,
  );
}

function writeNoteHtml(document: DeltaDocument): string {
  let html = '';
  let line = '';
  let openList: unknown = null;
  // Items with the same list value share one element. On a change the old list is closed before
  // the new one opens; null stands for no list.
  const changeList = (list: unknown) => {
    if (list === openList) return;
    if (openList !== null) html += `</${listTag(openList)}>`;
    if (list !== null) html += `<${listTag(list)}>`;
    openList = list;
  };
  const endLine = (attributes: JsonObject = {}) => {
    const list = attributes.list ?? null;
    const { header, align, indent } = sanitizeAttributes(attributes);
    const styles = [
      ...(align !== undefined && align !== 'left' ? [`text-align:${align}`] : []),
      ...(typeof indent === 'number' && indent > 0 ? [`margin-left:${indent * indentWidth}px`] : []),
    ];
    const tag = header === undefined ? (list === null ? 'p' : 'li') : `h${header}`;
    // Has to come before the line is added, or the item would land outside its list.
    changeList(list);
    html += `<${tag}${styles.length > 0 ? ` style="${styles.join(';')}"` : ''}>${line}</${tag}>`;
    line = '';
  };
  for (const { insert, attributes } of document) {
    if (typeof insert === 'string') {
      // "a\n\nb" splits into "a", "" and "b". Each index above 0 stands for one break, so the line
      // is ended twice before "b" goes into the buffer.
      for (const [index, text] of insert.split('\n').entries()) {
        if (index > 0) endLine(attributes);
        if (text !== '') line += writeInlineSegment(text, attributes);
      }
    } else {
      const image = imageOf(insert);
      if (image !== null) line += noteImageTag(image, attributes?.['image-alt']);
    }
  }
  // Text behind the last break still becomes a plain paragraph. A document that ends with a break
  // leaves the buffer empty and gets no extra one.
  if (line !== '') endLine();
  changeList(null);
  return html;
}

function listTag(list: unknown): string {
  return list === 'ordered' ? 'ol' : 'ul';
}

export function noteImageTag(source: string, alt: unknown): string {
  return `<img src="${escapeStrictly(source)}" alt="${escapeStrictly(typeof alt === 'string' ? alt : '')}">`;
}

function writeInlineSegment(text: string, attributes: JsonObject | undefined): string {
  const { font, size, color, background, bold, italic, underline, strike, link } =
    sanitizeAttributes(attributes);
  const styles = [
    ...(font === undefined ? [] : [`font-family:${escapeNoteHtml(String(font))}`]),
    ...(size === undefined ? [] : [`font-size:${size}${typeof size === 'number' ? 'px' : ''}`]),
    ...(color === undefined ? [] : [`color:${color}`]),
    ...(background === undefined ? [] : [`background-color:${background}`]),
  ];
  const target = typeof link === 'string' ? link.trim() : '';
  // Wraps from the inside out: the link is innermost and the styled span outermost. The fixed
  // order gives the same HTML whatever order the attributes came in.
  let html = escapeNoteHtml(text);
  if (target !== '') html = `<a href="${escapeNoteHtml(target)}">${html}</a>`;
  if (strike === true) html = `<s>${html}</s>`;
  if (underline === true) html = `<u>${html}</u>`;
  if (italic === true) html = `<em>${html}</em>`;
  if (bold === true) html = `<strong>${html}</strong>`;
  return styles.length > 0 ? `<span style="${styles.join(';')}">${html}</span>` : html;
}
