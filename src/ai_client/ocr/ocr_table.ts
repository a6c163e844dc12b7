import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, textForm } from '../../base/text/stored_values.ts';

/** Rows of equal length. A cell that spans several has its text in each place. */
export type OcrTable = readonly (readonly string[])[];

/** No picture shows more rows and columns. The numbers come from outside, and each makes cells. */
const mostRows = 200;
const mostColumns = 50;

interface Cell {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
  readonly text: string;
}

/** Reads the table in an answer. Null when there is none with any text. */
export function parseTableResult({ tables_result: tables }: JsonObject): OcrTable | null {
  const table: unknown = Array.isArray(tables) ? tables[0] : null;
  if (!isJsonObject(table) || !Array.isArray(table.body)) return null;
  const cells = table.body.filter(isJsonObject).map(readCell).filter(isPlaced);
  const height = Math.max(0, ...cells.map(({ bottom }) => bottom));
  const width = Math.max(0, ...cells.map(({ right }) => right));
  if (height > mostRows || width > mostColumns || cells.every(({ text }) => text === '')) return null;
  const rows = Array.from({ length: height }, () => Array<string>(width).fill(''));
  for (const { top, bottom, left, right, text } of cells) {
    for (const row of rows.slice(top, bottom)) {
      for (let column = left; column < right; column++) row[column] ||= text;
    }
  }
  return rows;
}

function readCell(cell: JsonObject): Cell {
  const place = (key: string) => parseInteger(cell[key]) ?? -1;
  return {
    top: place('row_start'),
    bottom: place('row_end'),
    left: place('col_start'),
    right: place('col_end'),
    text: (textForm(cell.words) ?? '').trim(),
  };
}

function isPlaced({ top, bottom, left, right }: Cell): boolean {
  return top >= 0 && left >= 0 && top < bottom && left < right;
}

/** The table as a text that keeps rows and columns together. */
export function tableToMarkdown(table: OcrTable): string {
  const [header = [], ...rows] = table.filter(row => row.some(cell => cell !== ''));
  const lines = [header, header.map(() => '---'), ...rows].map(row => `| ${row.map(cellText).join(' | ')} |`);
  return `表格识别（Markdown）：\n${lines.join('\n')}\n`;
}

function cellText(cell: string): string {
  return cell
    .replace(/\r\n|\r|\n/g, ' ')
    .trim()
    .replaceAll('|', '\\|');
}
