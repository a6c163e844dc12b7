import { nextTurn } from '../../base/async/in_turns.ts';
import { csvTextField } from '../../base/csv/csv_field.ts';
import { decodeCsvBytes, decodeUtf8 } from '../../base/csv/decode_csv.ts';
import { decodeBase64Text, encodeBase64 } from '../../base/text/base64.ts';
import { FormatError } from '../../base/text/format_error.ts';
import { looseInteger } from '../../base/text/loose_numbers.ts';
import { CourseImportException, type ImportedTimetable, readTimetableFile } from './imported_timetable.ts';
import { readTimetableCsvText } from './read_import_rows.ts';
import { buildExceptionRows } from './term_tables.ts';
import type { TimetableExport } from './timetable_export.ts';
import { buildTimetableSections, encodeEmbeddedTimetableCsv } from './timetable_sections.ts';
import { buildWeekGridRows, buildWeeklyLessonRows } from './week_tables.ts';

const importMark = '__CVCAL_COURSE_TABLE_IMPORT_DATA__';
/**
 * How much of the data a cell holds; spreadsheets take 32,767 characters. As a multiple of 4, it makes no piece begin
 * with "+".
 */
const charactersOfCell = 24_000;

const notes = [
  '回导说明：导入时以文件内嵌回导数据为准；修改上方可见课表不会同步到回导数据。如需调整课程后回导，请在Corvel日历内修改并重新导出。',
  '以下为Corvel日历回导数据，请勿修改',
];

/**
 * A CSV file: tables for people, and below them the whole term for this app. Without the mark by which spreadsheets
 * know UTF-8: whoever writes the file puts it in front.
 */
export async function buildCompleteTimetableCsv(timetable: TimetableExport): Promise<string> {
  const sections = buildTimetableSections(timetable);
  await nextTurn();
  const data = encodeBase64(new TextEncoder().encode(encodeEmbeddedTimetableCsv(sections)));
  await nextTurn();
  const pieces = Array.from({ length: Math.ceil(data.length / charactersOfCell) }, (_, at) =>
    data.slice(at * charactersOfCell, (at + 1) * charactersOfCell),
  );
  const rows = [
    ...buildWeekGridRows(timetable),
    [],
    ['本周课程详情'],
    ...buildWeeklyLessonRows(timetable),
    [],
    ['调课停课'],
    ...buildExceptionRows(timetable),
    [],
    ...notes.map(note => [note]),
    ...pieces.map((piece, at) => [importMark, String(at + 1), piece]),
  ];
  return rows.map(row => row.map(csvTextField).join(',')).join('\r\n');
}

const importLine = new RegExp(
  `^\\s*"?${importMark}"?\\s*[,;\\t]\\s*"?(\\d+)"?\\s*[,;\\t]\\s*"?([\\w+/=]+)`,
  'gm',
);

function textOf(bytes: Uint8Array): string {
  try {
    return decodeCsvBytes(bytes).replace('\ufeff', '');
  } catch {
    throw new CourseImportException(
      'CSV 不是标准 UTF-8 编码。请优先使用Corvel日历原始导出的文件；如仅需修复编码，可另存为“CSV UTF-8”，但对可见课表的修改不会作为课程导入。',
    );
  }
}

/** Reads of a CSV file only what is there for this app. Fails with a `CourseImportException`. */
export function importTimetableCsvBytes(bytes: Uint8Array): Promise<ImportedTimetable> {
  return readTimetableFile(bytes, 'CSV 回导数据损坏：', async () => {
    // However a program that has saved the file writes texts and divides cells, these lines have no other characters.
    const pieces = [...textOf(bytes).matchAll(importLine)];
    if (pieces.length === 0) {
      throw new CourseImportException('不是Corvel日历导出的课程表 CSV，缺少回导数据');
    }
    pieces.sort(([, a], [, b]) => looseInteger(a) - looseInteger(b));
    const data = decodeBase64Text(pieces.map(([, , piece = '']) => piece).join(''));
    const embedded = decodeUtf8(data);
    if (embedded === null) throw new FormatError('内容已损坏');
    return readTimetableCsvText(embedded);
  });
}
