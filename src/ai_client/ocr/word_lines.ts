import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';

interface OcrWordBox {
  readonly text: string;
  readonly left: number;
  readonly top: number;
  readonly bottom: number;
}

interface OcrTextLine {
  readonly boxes: OcrWordBox[];
  top: number;
  bottom: number;
}

/** The text of lines that come in the order in which people read them. */
export function textOfLines(lines: readonly unknown[]): string {
  return lines
    .filter(isJsonObject)
    .map(textOf)
    .filter(text => text !== '')
    .join('\n');
}

/** The text of words that come with their places, in the order in which people read them. */
export function textOfWords(words: readonly unknown[]): string {
  const boxes = words.filter(isJsonObject).map(readBox);
  const lines: OcrTextLine[] = [];
  for (const box of boxes.filter(({ text }) => text !== '').sort((a, b) => a.top - b.top)) {
    const line = nearestLine(lines, box);
    if (line) {
      line.boxes.push(box);
      line.top = Math.min(line.top, box.top);
      line.bottom = Math.max(line.bottom, box.bottom);
    } else lines.push({ boxes: [box], top: box.top, bottom: box.bottom });
  }
  return lines
    .sort((a, b) => a.top - b.top)
    .map(({ boxes }) =>
      boxes
        .sort((a, b) => a.left - b.left)
        .map(({ text }) => text)
        .join(' '),
    )
    .join('\n');
}

function textOf({ words }: JsonObject): string {
  return (textForm(words) ?? '').trim();
}

function readBox(box: JsonObject): OcrWordBox {
  const place = isJsonObject(box.location) ? box.location : {};
  const number = (key: string) => Number(place[key]) || 0;
  const top = number('top');
  return { text: textOf(box), left: number('left'), top, bottom: top + number('height') };
}

/** The line in which the middle of a word lies, more or less: lines of a photo are never quite level. */
function nearestLine(lines: readonly OcrTextLine[], { top, bottom }: OcrWordBox): OcrTextLine | null {
  const middle = (top + bottom) / 2;
  let nearest: OcrTextLine | null = null;
  let shortest = Number.POSITIVE_INFINITY;
  for (const line of lines) {
    const tolerance = Math.max(10, 0.6 * Math.min(bottom - top, line.bottom - line.top));
    const distance = Math.abs(middle - (line.top + line.bottom) / 2);
    const isBeside = middle >= line.top - tolerance && middle <= line.bottom + tolerance;
    if (!isBeside || distance >= shortest) continue;
    nearest = line;
    shortest = distance;
  }
  return nearest;
}
