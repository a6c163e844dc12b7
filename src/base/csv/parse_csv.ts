import { CsvImportError } from './csv_import_error.ts';

interface CsvOptions {
  /**
   * For files that people write by hand: misplaced quotes are read as they stand, and a quote that is never closed ends
   * with its line.
   */
  readonly lenient?: boolean;
}

/** The rows of a CSV text, each a list of cells. A line break within quotes belongs to its cell. */
export function parseCsv(text: string, options?: CsvOptions): string[][] {
  return [...csvRows(text, options)];
}

/** The rows one after the other, for files that are too long to be read at once. */
export function* csvRows(text: string, { lenient = false }: CsvOptions = {}): Generator<string[], void> {
  let row: string[] = [];
  const marks = /[",\r\n]/g;
  let cell = '';
  let hasQuotes = false;
  let at = 0;
  while (at < text.length) {
    marks.lastIndex = at;
    const mark = marks.exec(text)?.index ?? text.length;
    if (hasQuotes && mark > at && !lenient) throw misplacedQuote();
    cell += text.slice(at, mark);
    at = mark + 1;
    const character = text[mark];
    if (character === '"') {
      const isOpening = !hasQuotes && (lenient ? cell.trim() === '' : cell === '');
      if (isOpening) {
        const quoted = readQuoted(text, at, lenient);
        cell = quoted.cell;
        at = quoted.end;
        hasQuotes = true;
      } else if (lenient) cell += character;
      else throw misplacedQuote();
      continue;
    }
    if (character === undefined) break;
    row.push(cell);
    cell = '';
    hasQuotes = false;
    if (character === ',') continue;
    yield row;
    row = [];
    if (character === '\r' && text[at] === '\n') at++;
  }
  if (cell !== '' || row.length > 0 || hasQuotes) yield [...row, cell];
}

/** Reads a quoted cell from behind its opening quote. `end` is the place behind the closing one. */
function readQuoted(text: string, start: number, lenient: boolean): { cell: string; end: number } {
  let cell = '';
  let at = start;
  while (true) {
    const quote = text.indexOf('"', at);
    if (quote === -1) break;
    cell += text.slice(at, quote);
    if (text[quote + 1] !== '"') return { cell, end: quote + 1 };
    cell += '"';
    at = quote + 2;
  }
  if (!lenient) throw new CsvImportError('CSV引号未闭合，文件可能不完整。');
  const lineBreak = text.slice(start).search(/[\r\n]/);
  const end = lineBreak === -1 ? text.length : start + lineBreak;
  return { cell: text.slice(start, end).replaceAll('""', '"'), end };
}

function misplacedQuote(): CsvImportError {
  return new CsvImportError('CSV引号格式不正确，请使用原始导出文件。');
}
