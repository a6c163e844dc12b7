/*
 * Turns the rows of a workbook's data sheet, or the text of a CSV file, into a timetable. Both
 * ways check the header in the first cell, split the remaining rows into named tables with
 * sectionsOf and leave their content to readTimetableSections. The CSV way also checks the version
 * beside the header and the length of the last row.
 */
import { parseCsv } from '../../base/csv/parse_csv.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { CourseImportException, type ImportedTimetable } from './imported_timetable.ts';
import { readTimetableSections } from './read_timetable_sections.ts';
import {
  csvHeader,
  exceptionColumns,
  formatVersion,
  type Rows,
  sectionNames,
  workbookHeader,
} from './timetable_sections.ts';

/** Reads the hidden sheet of a workbook. */
export async function readImportDataSections(rows: Rows): Promise<ImportedTimetable> {
  if (rows[0]?.[0]?.trim() !== workbookHeader) throw new CourseImportException('Excel 回导数据格式无效');
  return readTimetableSections(sectionsOf(rows, 'Excel 回导数据'));
}

/** Reads the text within a CSV file. */
export async function readTimetableCsvText(text: string): Promise<ImportedTimetable> {
  const rows = parseCsv(text);
  const [header, version] = rows[0] ?? [];
  if (header?.trim() !== csvHeader) {
    throw new CourseImportException('不是Corvel日历课程表 CSV，请先从课程表导出标准模板');
  }
  const number = parseInteger(version);
  if (number === null || number < 1) throw new CourseImportException('CSV 文件版本无效');
  if (number > formatVersion) {
    throw new CourseImportException(`CSV 文件版本 ${number} 高于当前支持版本，请升级Corvel日历`);
  }
  // Splitting comes before the length check, so a file that lacks a whole table is refused with
  // the name of that table and not merely as incomplete.
  const sections = sectionsOf(rows, 'CSV ');
  // Whether a file was cut off shows in its last row.
  if ((rows.at(-1)?.length ?? 0) < exceptionColumns.length) throw new FormatError('内容不完整');
  return readTimetableSections(sections);
}

/** The tables of a file by their names, which stand in brackets above each. */
function sectionsOf([, ...rows]: Rows, source: string): ReadonlyMap<string, Rows> {
  const sections = new Map<string, (readonly string[])[]>();
  // Rows above the first bracketed name gather in this array, which is never put into the map, and
  // so they are dropped.
  let section: (readonly string[])[] = [];
  for (const row of rows) {
    // Blank rows are left out, so positions within a table count only the filled ones.
    if (row.every(cell => cell.trim() === '')) continue;
    const [, name] = /^\[(.+)\]$/.exec(row[0]?.trim() ?? '') ?? [];
    if (name === undefined) {
      section.push(row);
      continue;
    }
    // A name that comes up again continues its earlier table, with the rows in file order.
    section = sections.get(name) ?? [];
    sections.set(name, section);
  }
  const missing = sectionNames.find(name => !sections.has(name));
  if (missing) throw new CourseImportException(`${source}缺少“${missing}”数据段`);
  return sections;
}
