import { xmlTag, xmlText } from '../../base/xml/write_xml.ts';
import { columnLetters } from './cell_refs.ts';
import type { Rows } from './timetable_sections.ts';

export const spreadsheetNamespace = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';

export interface WorksheetSpec {
  readonly name: string;
  readonly rows: Rows;
  /** The widths of the columns, in digits of the usual font. */
  readonly columnWidths: readonly number[];
  readonly styleOf: (row: number, column: number) => number;
  /** The height of a row, in points. */
  readonly heightOf: (row: number) => number;
  /** How many rows stay while the others scroll. */
  readonly frozenRows?: number;
  readonly frozenColumns?: number;
  readonly merged?: readonly string[];
  readonly hasFilter?: boolean;
  /** Whether the sheet is printed small enough for one page. Others are only as wide as one. */
  readonly isOnePage?: boolean;
  /** Whether the sheet does not even stand in the program's list of hidden sheets. */
  readonly isHidden?: boolean;
}

/** The text of a sheet, row by row. */
export function* writeWorksheetXml(sheet: WorksheetSpec): Generator<string> {
  const { rows, columnWidths, merged = [], hasFilter, isOnePage, isHidden = false } = sheet;
  const lastColumn = Math.max(0, ...rows.map(({ length }) => length - 1));
  const wholeSheet = `A1:${columnLetters(lastColumn)}${Math.max(1, rows.length)}`;
  const columns = columnWidths.map((width, at) =>
    xmlTag('col', { min: at + 1, max: at + 1, width: decimalText(width), customWidth: 1 }),
  );
  yield `<worksheet xmlns="${spreadsheetNamespace}">`;
  // Without this tag, programs ignore how pages are to be fitted.
  yield xmlTag('sheetPr', {}, xmlTag('pageSetUpPr', { fitToPage: 1 }));
  yield xmlTag('dimension', { ref: wholeSheet });
  yield xmlTag(
    'sheetViews',
    {},
    xmlTag('sheetView', { showGridLines: String(isHidden), workbookViewId: 0 }, paneXml(sheet)),
  );
  yield xmlTag('sheetFormatPr', { defaultRowHeight: 20 });
  yield xmlTag('cols', {}, ...columns);
  yield '<sheetData>';
  for (let row = 0; row < rows.length; row++) yield rowXml(sheet, row);
  yield '</sheetData>';
  if (hasFilter) yield xmlTag('autoFilter', { ref: wholeSheet });
  if (merged.length > 0) {
    yield xmlTag('mergeCells', { count: merged.length }, ...merged.map(ref => xmlTag('mergeCell', { ref })));
  }
  yield xmlTag('printOptions', { horizontalCentered: 1 });
  yield xmlTag('pageMargins', { left: 0.3, right: 0.3, top: 0.5, bottom: 0.5, header: 0.2, footer: 0.2 });
  const fitToHeight = isOnePage ? 1 : 0;
  yield xmlTag('pageSetup', { paperSize: a4, orientation: 'landscape', fitToWidth: 1, fitToHeight });
  yield '</worksheet>';
}

const a4 = 9;

function paneXml({ frozenRows = 0, frozenColumns = 0 }: WorksheetSpec): string {
  if (frozenRows === 0) return '';
  return xmlTag('pane', {
    xSplit: frozenColumns || undefined,
    ySplit: frozenRows,
    topLeftCell: `${columnLetters(frozenColumns)}${frozenRows + 1}`,
    activePane: frozenColumns > 0 ? 'bottomRight' : 'bottomLeft',
    state: 'frozen',
  });
}

function rowXml({ rows, styleOf, heightOf }: WorksheetSpec, row: number): string {
  const cells = (rows[row] ?? []).map((text, column) =>
    xmlTag(
      'c',
      { r: `${columnLetters(column)}${row + 1}`, t: 'inlineStr', s: styleOf(row, column) },
      xmlTag('is', {}, xmlTag('t', { 'xml:space': 'preserve' }, xmlText(text))),
    ),
  );
  const height = decimalText(heightOf(row));
  return xmlTag('row', { r: row + 1, ht: height, customHeight: 1 }, ...cells);
}

/** A number with a decimal point: "18.0" */
export function decimalText(value: number): string {
  return Number.isInteger(value) ? value.toFixed(1) : String(value);
}
