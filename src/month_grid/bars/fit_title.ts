/** The room that a title has, in pixels. */
export interface TitleRoom {
  /** The width of each line. */
  readonly width: number;
  /** The width of what stands before the title in its first line. */
  readonly indent: number;
  readonly widthOf: (text: string) => number;
}

/** Where only so many characters have room, none of them is given up for dots or to keep a word whole. */
const fewCharacters = 5;

/** Finds signs with which several may make one character. Titles without any are cut faster. */
const joined = /[\u{10000}-\u{10ffff}]|\p{M}|\u200d/u;
/** Finds words that should stay whole. Chinese has none: it may break anywhere. */
const words = /([\p{Script=Latin}\d]+)/u;
const segmenter = new Intl.Segmenter();

/** Breaks a title into lines. Those after `mostLines` are missing. */
export function breakTitle(
  title: string,
  room: TitleRoom,
  mostLines: number,
  keepsWords = isRoomy(room),
): readonly string[] {
  const { width, indent, widthOf } = room;
  if (widthOf(title) <= width - indent) return [title];
  const lines: string[] = [];
  let line = '';
  let left = width - indent;
  // Every other piece is a word.
  const parts = title
    .split(words)
    .flatMap((piece, index) =>
      keepsWords && index % 2 === 1 && widthOf(piece) <= width ? piece : charactersOf(piece),
    );
  for (const part of parts) {
    const partWidth = widthOf(part);
    if (partWidth > left && line) {
      lines.push(line.trimEnd());
      if (lines.length === mostLines) return lines;
      line = '';
      left = width;
    }
    if (!line && part === ' ') continue;
    line += part;
    left -= partWidth;
  }
  return [...lines, line];
}

/** Cuts a title to what fits. Dots tell that there is more, unless there is room for a few characters only. */
export function fitTitle(title: string, room: TitleRoom, lineCount: number): string {
  // What is cut off anyway may end within a word.
  const lines = breakTitle(title, room, lineCount + 1, lineCount > 1 && isRoomy(room));
  if (lines.length <= lineCount) return lines.join('\n');
  const { width, indent, widthOf } = room;
  const shown = lines.slice(0, lineCount);
  if (isRoomy(room)) {
    const beside = { width: width - widthOf('…'), indent: lineCount === 1 ? indent : 0, widthOf };
    const [last = ''] = breakTitle(shown.pop() ?? '', beside, 1, false);
    shown.push(`${last}…`);
  }
  return shown.join('\n');
}

function isRoomy({ width, widthOf }: TitleRoom): boolean {
  return width > fewCharacters * widthOf('国');
}

function charactersOf(text: string): string[] {
  return joined.test(text) ? Array.from(segmenter.segment(text), ({ segment }) => segment) : [...text];
}
