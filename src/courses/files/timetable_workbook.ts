/*
 * Builds the bytes of a workbook from a timetable: the week as a grid, four tables for people, and
 * a hidden sheet from which the timetable can be imported again. A generator describes the sheets
 * one by one, as rows with functions for styles and heights. These descriptions are then written
 * as XML and zipped together with the styles and the other parts. The same list of colours goes to
 * the styles and to the grid, whose cells refer to them by number.
 */
import { nextTurn } from '../../base/async/in_turns.ts';
import { xmlDocument } from '../../base/xml/write_xml.ts';
import { writeZip } from '../../base/zip/write_zip.ts';
import { columnLetters } from './cell_refs.ts';
import {
  buildCourseDetailRows,
  buildExceptionRows,
  buildPeriodRows,
  buildTermInfoRows,
} from './term_tables.ts';
import { heightOfTexts } from './text_height.ts';
import type { TimetableExport } from './timetable_export.ts';
import {
  buildImportDataRows,
  buildTimetableSections,
  importSheetName,
  type Rows,
} from './timetable_sections.ts';
import { buildWeekGridRows, exportVisibleDays, weekGrid } from './week_tables.ts';
import { workbookParts } from './workbook_parts.ts';
import { cellStyle, distinctCourseColors, normalizeHexColor, writeStylesXml } from './workbook_styles.ts';
import { type WorksheetSpec, writeWorksheetXml } from './worksheet_xml.ts';

export interface TimetableWorkbook extends TimetableExport {
  readonly showCourseColors: boolean;
  /** The size of the lessons' texts, in points. */
  readonly fontSize: number;
}

/** The bytes of an .xlsx file. */
export async function buildTimetableWorkbook(timetable: TimetableWorkbook): Promise<Uint8Array> {
  // A lesson's style is found by the place of its colour in this list, so the grid and
  // writeStylesXml must be given the same one.
  const colors = timetable.showCourseColors ? distinctCourseColors(timetable.courses) : ['FFFFFF'];
  const sheets: WorksheetSpec[] = [];
  // The generator builds a sheet only when the loop asks for it, so the wait falls between two
  // sheets rather than after all the work.
  for (const sheet of buildWorkbookSheets(timetable, colors)) {
    sheets.push(sheet);
    await nextTurn();
  }
  const parts = { ...workbookParts(sheets), 'xl/styles.xml': writeStylesXml(colors, timetable.fontSize) };
  // Sheet files are numbered in the order of the list that workbookParts was also given, so
  // sheet1.xml is the week.
  return writeZip([
    ...Object.entries(parts).map(([path, text]) => [path, xmlDocument([text])] as const),
    ...sheets.map(
      (sheet, at) => [`xl/worksheets/sheet${at + 1}.xml`, xmlDocument(writeWorksheetXml(sheet))] as const,
    ),
  ]);
}

function* buildWorkbookSheets(
  timetable: TimetableWorkbook,
  colors: readonly string[],
): Generator<WorksheetSpec> {
  yield weekSheet(timetable, colors);
  yield {
    ...tableSheet('学期信息', buildTermInfoRows(timetable), [22, 42]),
    styleOf: (row, column) => (row > 0 && column === 0 ? cellStyle.label : tableStyle(row)),
  };
  yield tableSheet('节次时间', buildPeriodRows(timetable), [13, 22, 16, 16, 16]);
  yield tableSheet('课程详情', buildCourseDetailRows(timetable), [23, 18, 20, 42, 18, 34, 12]);
  yield tableSheet('调课停课', buildExceptionRows(timetable), [22, 18, 14, 18, 24, 24, 12]);
  yield {
    name: importSheetName,
    rows: buildImportDataRows(buildTimetableSections(timetable)),
    columnWidths: [18, 24, 24, 20, 20, 18, 18, 30],
    styleOf: () => cellStyle.text,
    heightOf: () => rowHeight,
    isHidden: true,
  };
}

function weekSheet(timetable: TimetableWorkbook, colors: readonly string[]): WorksheetSpec {
  const rows = buildWeekGridRows(timetable);
  const styles = buildGridCellStyles(timetable, colors);
  const days = exportVisibleDays(timetable);
  const dayWidths = days.map(() => 24);
  // Leaves out the column of the periods, so that the texts match dayWidths, which has no width
  // for it either.
  const lessonsOf = (row: number) => rows[row]?.slice(1) ?? [];
  // Columns count from 0 and the periods take the first, so two days end at C and the title is
  // merged over A1:C1.
  const lastColumn = columnLetters(days.length);
  return {
    name: '课程表',
    rows,
    columnWidths: [18, ...dayWidths],
    styleOf: (row, column) => styles[row]?.[column] ?? cellStyle.text,
    // The title, subtitle, gap and heads have fixed heights. From the fifth row on the list has no
    // entry, and the texts decide, with 66 as the least.
    heightOf: row =>
      [34, 23, 10, 32][row] ?? heightOfTexts(lessonsOf(row), dayWidths, 66, timetable.fontSize),
    frozenRows: 4,
    frozenColumns: 1,
    isOnePage: true,
    merged: [1, 2].map(row => `A${row}:${lastColumn}${row}`),
  };
}

/** The styles of the cells whose texts `buildWeekGridRows` gives. A cell has the colour of its first lesson. */
function buildGridCellStyles(
  timetable: TimetableWorkbook,
  colors: readonly string[],
): readonly (readonly number[])[] {
  const { title, subtitle, dayHead, period, emptyCell, lesson } = cellStyle;
  // The styles of lessons follow each other from lesson on, so the third colour has lesson + 2.
  // The colour must be in the list, as indexOf gives -1 for one that is not.
  const styleOfColor = (color: string) =>
    timetable.showCourseColors ? lesson + colors.indexOf(normalizeHexColor(color)) : lesson;
  // These rows must match those of buildWeekGridRows one for one: four at the top, then one for
  // each period.
  return [
    [title],
    [subtitle],
    [],
    [dayHead, ...exportVisibleDays(timetable).map(() => dayHead)],
    ...weekGrid(timetable).map(({ days }) => [
      period,
      ...days.map(([first]) => (first ? styleOfColor(first.course.colorArgb) : emptyCell)),
    ]),
  ];
}

function tableSheet(name: string, rows: Rows, columnWidths: readonly number[]): WorksheetSpec {
  return {
    ...{ name, rows, columnWidths },
    styleOf: tableStyle,
    heightOf: row => heightOfTexts(rows[row] ?? [], columnWidths, rowHeight),
    frozenRows: 1,
    hasFilter: true,
  };
}

function tableStyle(row: number): number {
  return row === 0 ? cellStyle.header : cellStyle.text;
}

const rowHeight = 24;
