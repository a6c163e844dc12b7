import { pictureTextMark } from '../../routing/input_tests.ts';

/** A line that is at least this full was broken for want of room. */
const full = 0.9;
/** Lines as short as this are never broken for want of room. */
const shortLine = 12;
/** Begins a line of its own: 地点：, 2., 3月20日. */
const newLine = /^(?:[^\d\s]{1,6}[:：]|\d{1,2}[.、]|\d{1,4}[年月/-]\d)/;

/** The text of a picture; null for a typed text. */
export function pictureText(typed: string): string | null {
  return typed.split(`${pictureTextMark}：\n`)[1] ?? null;
}

/** Joins the broken lines in the text of a picture. A typed text stays as it is. */
export function wrappedText(typed: string): string {
  const written = pictureText(typed);
  if (written === null) return typed;
  const lines = written.split('\n').map(line => line.trim());
  const widest = Math.max(...lines.map(widthOf));
  const isFull = (line: string) => widthOf(line) >= full * widest;
  // The last line of a paragraph is shorter. Without a shorter one, the lines are rows.
  const lastShort = lines.findLastIndex(line => !isFull(line));
  return lines
    .map((line, index) => {
      const isBroken =
        widest > shortLine && isFull(line) && index < lastShort && !/[。！？；：!?;:]$/.test(line);
      return isBroken && !newLine.test(lines[index + 1] ?? '') ? line : `${line}\n`;
    })
    .join('')
    .trim();
}

/** The width of a text, counted in Chinese characters. */
function widthOf(line: string): number {
  return Array.from(line, character => (character > '⺀' ? 1 : 0.5)).reduce((sum, width) => sum + width, 0);
}
