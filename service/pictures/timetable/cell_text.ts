import { isRoom, isTeacher } from '../../../src/ai/rules/courses/recognize_courses.ts';
import { mendText } from '../mend_text.ts';
import type { FlatWord } from './flat_words.ts';

interface Line {
  readonly text: string;
  readonly left: number;
  readonly right: number;
  readonly height: number;
}

/**
 * The text of a cell, line by line. What did not fit on one line goes on without a break; a room after @ has a line of
 * its own.
 */
export function textOfCell(words: readonly FlatWord[]): string {
  const lines = readLines(words);
  const cell = words[0]?.upright.cell ?? { left: 0, right: 0 };
  const [height = 0] = lines.map(line => line.height);
  // At most half a line: a text in the middle of a wide cell has room beside it, so nothing is wrapped.
  const margin = Math.min(height / 2, ...lines.map(({ left }) => left - cell.left));
  const isCompact = lines.some(({ text }) => text.includes('@'));
  const text = lines.reduce((before, line, index) => {
    const previous = lines[index - 1];
    if (!previous) return line.text;
    const free = cell.right - cell.left - 2 * margin - (previous.right - previous.left);
    const isWrapped =
      free < widthOfFirst(line) * (isCompact ? 1.6 : 1.1) &&
      (isCompact || !isNextField(line.text, previous.text));
    return `${before}${isWrapped ? '' : '\n'}${line.text}`;
  }, '');
  return mendText(text.replace(/\n?@\n?/g, '\n'));
}

function readLines(words: readonly FlatWord[]): readonly Line[] {
  const lines: FlatWord[][] = [];
  for (const word of words.toSorted((a, b) => a.upright.area.top - b.upright.area.top)) {
    const { top, bottom } = word.upright.area;
    const line = lines.at(-1);
    const isBeside = line?.some(
      ({ upright: { area } }) => (area.top + area.bottom) / 2 > top && area.top < bottom,
    );
    if (line && isBeside) line.push(word);
    else lines.push([word]);
  }
  return lines.map(line => {
    const sorted = line.toSorted((a, b) => a.upright.area.left - b.upright.area.left);
    const areas = sorted.map(({ upright }) => upright.area);
    return {
      text: sorted.map(({ text }) => text).join(' '),
      left: Math.min(...areas.map(({ left }) => left)),
      right: Math.max(...areas.map(({ right }) => right)),
      height: Math.max(...areas.map(({ top, bottom }) => bottom - top)),
    };
  });
}

/** How wide the first character of a line is. */
function widthOfFirst({ text, left, right }: Line): number {
  const widths = [...text].map(character => (character < '\x7f' ? 0.55 : 1));
  const whole = widths.reduce((sum, width) => sum + width, 0);
  return ((right - left) * (widths[0] ?? 0)) / whole;
}

/**
 * Whether a line is another field: weeks, a teacher or a room. A column may be just as wide as its longest line, and
 * then looks as if that were wrapped.
 */
function isNextField(text: string, before: string): boolean {
  const weeks = /周(?:[（(][单双][）)])?$/;
  return weeks.test(text) || weeks.test(before) || (text.length > 1 && (isTeacher(text) || isRoom(text)));
}
