import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { parseHtml, textContentOf } from '../../richtext/html/html_tree.ts';

const htmlTag = /<[A-Za-z!/][^>]*>/;
const lineEnd = /<br\s*\/?>|<\/(?:div|p|li|tr|h[1-6])>/gi;

/** The notes of an event as Outlook has them, without their looks. */
export function graphBodyPlainText(body: unknown): string {
  if (!isJsonObject(body)) return '';
  const text = (textForm(body.content) ?? '').replace(/\r\n?/g, '\n');
  const isHtml = textForm(body.contentType)?.toLowerCase() === 'html' || htmlTag.test(text);
  const plain = isHtml ? parseHtml(text.replace(lineEnd, '\n')).map(textContentOf).join('') : text;
  return plain.replaceAll('\u00a0', ' ').trim();
}
