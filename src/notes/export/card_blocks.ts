import type { JsonObject } from '../../base/text/json_object.ts';
import { imageOf } from '../../richtext/delta/delta_document.ts';
import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';

/** Words of one style. */
export interface CardRun {
  readonly text: string;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isUnderlined: boolean;
  readonly isStruck: boolean;
}

type LineKind = 'heading1' | 'heading2' | 'heading3' | 'bullet' | 'ordered' | 'paragraph';

interface TextBlock {
  readonly kind: LineKind;
  readonly runs: readonly CardRun[];
  /** Number of an item in a numbered list, counted on its level. */
  readonly number: number;
  /** How deep an item lies in others. */
  readonly level: number;
}

interface ImageBlock {
  readonly kind: 'image';
  readonly address: string;
}

/** A part of the card of a note. The parts stand one below the other. */
export type CardBlock = TextBlock | ImageBlock;

/** Reads the parts of a card from a note. A picture within a line parts it; empty lines are left out. */
export function blocksFromNoteHtml(html: string): readonly CardBlock[] {
  const blocks: CardBlock[] = [];
  let line: (string | CardRun[])[] = [];
  /** The last number on each level of the list that goes on. */
  let numbers: number[] = [];

  function endLine(attributes: JsonObject): void {
    const kind = kindOf(attributes);
    const level = attributes.list ? Number(attributes.indent ?? 0) : 0;
    const number = kind === 'ordered' ? (numbers[level] ?? 0) + 1 : 0;
    numbers = attributes.list ? [...numbers.slice(0, level), number] : [];
    for (const part of line) {
      const text = { kind, number, level };
      blocks.push(typeof part === 'string' ? { kind: 'image', address: part } : { ...text, runs: part });
    }
    line = [];
  }

  for (const { insert, attributes = {} } of noteHtmlToDelta(html)) {
    if (typeof insert !== 'string') {
      const address = imageOf(insert);
      if (address !== null) line.push(address);
      continue;
    }
    for (const [index, text] of insert.split('\n').entries()) {
      if (index > 0) endLine(attributes);
      if (text === '') continue;
      const last = line.at(-1);
      if (typeof last === 'object') last.push(runOf(text, attributes));
      else line.push([runOf(text, attributes)]);
    }
  }
  endLine({});
  return blocks;
}

/** The parts without a first line that only repeats the title. */
export function withoutTitle(blocks: readonly CardBlock[], title: string): readonly CardBlock[] {
  const [first] = blocks;
  if (!first || first.kind === 'image') return blocks;
  const text = first.runs.map(run => run.text).join('');
  const isTitle = text.trim().toLowerCase() === title.trim().toLowerCase();
  return isTitle ? blocks.slice(1) : blocks;
}

function kindOf({ list, header }: JsonObject): LineKind {
  if (list === 'ordered') return 'ordered';
  if (list === 'bullet') return 'bullet';
  if (header === 1 || header === 2 || header === 3) return `heading${header}`;
  return 'paragraph';
}

function runOf(text: string, { bold, italic, underline, strike }: JsonObject): CardRun {
  return {
    text,
    isBold: bold === true,
    isItalic: italic === true,
    isUnderlined: underline === true,
    isStruck: strike === true,
  };
}
