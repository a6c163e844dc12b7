import { inTurns } from '../../base/async/in_turns.ts';
import { decodeUtf8 } from '../../base/csv/decode_csv.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { type XmlElement, xmlElements } from '../../base/xml/xml_elements.ts';
import { ZipReader } from '../../base/zip/zip_reader.ts';
import { columnIndexOfCellRef } from './cell_refs.ts';
import { CourseImportException, type ImportedTimetable, readTimetableFile } from './imported_timetable.ts';
import { readImportDataSections } from './read_import_rows.ts';
import { importSheetName, type Rows } from './timetable_sections.ts';

/** Far more columns and rows than our files have: one cell far away must not make a great many. */
const mostColumns = 64;
const mostRows = 100_000;
/** Few rows at a time, since each has many cells. */
const rowsPerTurn = 20;

/** Reads an .xlsx file, also one that another program has saved again. Fails with a `CourseImportException`. */
export function importTimetableWorkbookBytes(bytes: Uint8Array): Promise<ImportedTimetable> {
  return readTimetableFile(bytes, 'Excel 文件损坏或格式不受支持：', async () => {
    const archive = new ZipReader(bytes);
    const sharedStrings: string[] = [];
    await readElements(archive, 'xl/sharedStrings.xml', 'si', item => sharedStrings.push(textOf(item)));
    const path = await findImportSheet(archive);
    return readImportDataSections(await readWorksheetRows(archive, path, sharedStrings));
  });
}

/** Reads the elements of a part. False when the archive has no such part. */
async function readElements(
  archive: ZipReader,
  path: string,
  name: string,
  read: (element: XmlElement) => void,
): Promise<boolean> {
  const bytes = await archive.read(path);
  if (!bytes) return false;
  const document = decodeUtf8(bytes);
  if (document === null) throw new FormatError('内容已损坏');
  await inTurns(xmlElements(document, name), read, rowsPerTurn);
  return true;
}

async function findImportSheet(archive: ZipReader): Promise<string> {
  const targets = new Map<string | null, string>();
  const sheets = new Map<string | null, string | null>();
  const isWhole =
    (await readElements(archive, 'xl/_rels/workbook.xml.rels', 'Relationship', link =>
      targets.set(link.attribute('Id'), link.attribute('Target') ?? ''),
    )) &&
    (await readElements(archive, 'xl/workbook.xml', 'sheet', sheet =>
      sheets.set(sheet.attribute('name'), sheet.attribute('id')),
    ));
  if (!isWhole) throw new CourseImportException('Excel 缺少工作簿信息');
  const target = targets.get(sheets.get(importSheetName) ?? '');
  if (!target) throw new CourseImportException('不是Corvel日历导出的课程表 Excel，缺少回导数据');
  return target.startsWith('/') ? target.slice(1) : `xl/${target.replace(/^\.\.\//, '')}`;
}

/** The rows of a sheet in which something is written. */
async function readWorksheetRows(
  archive: ZipReader,
  path: string,
  sharedStrings: readonly string[],
): Promise<Rows> {
  const rows = new Map<number, string[]>();
  const isThere = await readElements(archive, path, 'row', row => {
    const number = parseInteger(row.attribute('r')) ?? rows.size + 1;
    const cells = rows.get(number) ?? [];
    rows.set(number, cells);
    if (rows.size > mostRows) throw new FormatError('工作表的行过多');
    for (const cell of row.elements('c')) {
      const column = columnIndexOfCellRef(cell.attribute('r') ?? '');
      if (column >= mostColumns) throw new FormatError('工作表的列过多');
      while (cells.length <= column) cells.push('');
      cells[column] = cellText(cell, sharedStrings);
    }
  });
  if (!isThere) throw new CourseImportException('无法读取 Excel 回导数据');
  return [...rows].sort(([a], [b]) => a - b).map(([, cells]) => cells);
}

function cellText(cell: XmlElement, sharedStrings: readonly string[]): string {
  const type = cell.attribute('t');
  if (type === 'inlineStr') return textOf(cell);
  const value = cell.elements('v')[0]?.text ?? '';
  if (type === 's') return sharedStrings[parseInteger(value) ?? -1] ?? '';
  if (type === 'b') return value === '1' ? '是' : '否';
  return value;
}

/** The text of an element, also where it consists of pieces with different looks. */
function textOf(element: XmlElement): string {
  return element
    .elements('t')
    .map(({ text }) => text)
    .join('');
}
