/*
 * Cuts the markdown of an answer into the pieces that are drawn one after another. What the answer
 * holds picks the way: charts are read from their fenced blocks, while suggestions are marks in
 * the text whose data stands in separate JSON blocks. Both go through one splitter that keeps the
 * text between the marks. An answer that holds neither stays whole.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { MarkdownAnswer } from '../conversation/messages.ts';
import { parseObject } from '../items/schedule_drafts.ts';
import type { Suggestion } from './suggestion.ts';

/** A part of an answer: text, a chart, or a button. */
export type AnswerSegment =
  { readonly markdown: string } | { readonly chart: JsonObject } | { readonly suggestion: Suggestion };

/** Splits an answer into what is shown. Data for the app is left out. */
export function answerSegmentsOf(
  { markdown, holds, suggestions }: MarkdownAnswer,
  isGrowing: boolean,
): readonly AnswerSegment[] {
  // The block that is still being written says nothing yet.
  const text = isGrowing ? markdown.replace(/```(?:chart|json|mermaid)(?![\s\S]*```)[\s\S]*$/, '') : markdown;
  if (holds === 'charts') return buildChartSegments(text);
  if (holds === 'suggestions')
    return buildSuggestionSegments(text, extractSuggestionUserData(markdown), suggestions);
  return [{ markdown }];
}

export function buildChartSegments(answer: string): readonly AnswerSegment[] {
  const text = answer.replace(/```mermaid[\s\S]*?```/g, '');
  return splitAt(text, /```chart\s*([\s\S]*?)```/g, block => {
    const content = block.trim();
    const chart = parseObject(content);
    if (chart) return { chart };
    // An empty block vanishes. Content that does not parse to an object is shown as a code block
    // instead of being lost.
    return content === '' ? null : { markdown: `\`\`\`json\n${content}\n\`\`\`` };
  });
}

export function buildSuggestionSegments(
  answer: string,
  userData: JsonObject,
  own: readonly Suggestion[] = [],
): readonly AnswerSegment[] {
  // The line break keeps the text before and after a data block from running together.
  const text = answer.replace(/```json[\s\S]*?```/g, '\n');
  return splitAt(text, /\[apply_suggestion:(\d+)\]/g, id => {
    // A suggestion that came with the message wins over the data in the text. A mark with neither
    // gives null and disappears.
    const suggestion = own.find(each => each.id === id) ?? readSuggestion(id, userData[id]);
    return suggestion && { suggestion };
  });
}

/** The data of the suggestions in an answer, by their ids. */
export function extractSuggestionUserData(answer: string): JsonObject {
  const blocks = [...answer.matchAll(/```json([\s\S]*?)```/g)];
  const found = blocks.flatMap(([, block = '']) => {
    const data = parseObject(block)?.user_data;
    // An id given as a number becomes text, to match the digits of a mark. If two blocks share an
    // id, the later one wins.
    const id = isJsonObject(data) ? String(data.suggestion_id ?? '') : '';
    return id === '' ? [] : [[id, data] as const];
  });
  return Object.fromEntries(found);
}

function readSuggestion(id: string, data: unknown): Suggestion | null {
  if (!isJsonObject(data)) return null;
  // The defaults stand in for missing fields only; a field of the wrong type, null included, makes
  // the suggestion unusable.
  const { action, suggestion: text = '', event_ids: eventIds = [] } = data;
  const isKnown = action === 'update' || action === 'delete';
  const isRight = typeof text === 'string' && Array.isArray(eventIds);
  return isKnown && isRight ? { id, action, text, eventIds: eventIds.map(String) } : null;
}

/** Splits a text at its marks, and reads what each of them stands for. */
function splitAt(
  text: string,
  marks: RegExp,
  read: (content: string) => AnswerSegment | null,
): readonly AnswerSegment[] {
  const segments: AnswerSegment[] = [];
  const addText = (markdown: string) => {
    if (markdown.trim() !== '') segments.push({ markdown });
  };
  let from = 0;
  // The pattern needs the g flag, as matchAll throws without it, and its first group is what gets
  // read.
  for (const mark of text.matchAll(marks)) {
    addText(text.slice(from, mark.index));
    const segment = read(mark[1] ?? '');
    if (segment) segments.push(segment);
    // Moves past the mark even if nothing came of it, so its raw text is never shown.
    from = mark.index + mark[0].length;
  }
  addText(text.slice(from));
  return segments;
}
