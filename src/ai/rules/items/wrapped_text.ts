import { pictureTextMark } from '../../routing/input_tests.ts';

/** A line that reaches so far was broken for want of room. */
const full = 0.9;
/** Nobody breaks shorter ones. */
const shortLine = 12;
/** 地点：, 2., 3月20日 */
const newLine = /^(?:[^\d\s]{1,6}[:：]|\d{1,2}[.、]|\d{1,4}[年月/-]\d)/;

/** What a picture says. Null for what was typed. */
export function pictureText(typed: string): string | null {
  return typed.split(`${pictureTextMark}：\n`)[1] ?? null;
}

/** The same with its sentences whole again; any other text as it is. */
export function wrappedText(typed: string): string {
  const written = pictureText(typed);
  if (written === null) return typed;
  const lines = written.split('\n').map(line => line.trim());
  const widest = Math.max(...lines.map(widthOf));
  const isFull = (line: string) => widthOf(line) >= full * widest;
  // The last line of a paragraph is shorter. Where none is, they are rows.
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

/** In Chinese characters. */
function widthOf(line: string): number {
  return Array.from(line, character => (character > '⺀' ? 1 : 0.5)).reduce((sum, width) => sum + width, 0);
}
