/*
 * Exports terms to CSV and workbook bytes, imports them again and compares the records, so that
 * writers and readers are held to each other. The first test takes 200 random terms through both
 * formats. Most later ones start from the import tables of one random term, made once and shared:
 * they wrap these by hand as another program may store them and expect the same records, or damage
 * them and expect a certain message.
 */
import { strFromU8, strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { encodeBase64 } from '../../base/text/base64.ts';
import { xmlText } from '../../base/xml/write_xml.ts';
import type { CourseException } from '../data/course_exception.ts';
import { randomTerm } from '../data/fixtures/random_term.ts';
import { buildWeekMask } from '../data/week_mask.ts';
import { expandCourseOccurrences } from '../lessons_of_days/course_occurrence.ts';
import { columnLetters } from './cell_refs.ts';
import { importTimetableWorkbookBytes } from './read_timetable_workbook.ts';
import { buildCompleteTimetableCsv, importTimetableCsvBytes } from './timetable_csv_file.ts';
import { completeTimetableFileName } from './timetable_file_name.ts';
import {
  buildImportDataRows,
  buildTimetableSections,
  encodeEmbeddedTimetableCsv,
} from './timetable_sections.ts';
import { buildTimetableWorkbook, type TimetableWorkbook } from './timetable_workbook.ts';

const texts = [
  '',
  '=SUM(A1)',
  "'-1",
  '"甲", 乙;丙',
  '第一行\r\n第二行\n\n  <b>&amp;</b>\t',
  '#[学期信息]',
  '𠮷😀',
  '[',
];

/**
 * A random term with what is hard to write: texts that mean something in a file, single weeks, none, a course without
 * rules.
 */
function randomExport(seed: number): TimetableWorkbook {
  const { adjustments, ...records } = randomTerm(seed);
  const textAt = (at: number) => texts[(seed + at) % texts.length] ?? '';
  const term = records.term.copyWith({ totalWeeks: 6 + (seed % 55), name: `${textAt(0)}${seed}`.trim() });
  // There are nine masks for twelve remainders, so 9 to 11 find none and take odd or even weeks
  // instead. 0000000001 and 00000000001 hold the tenth or the eleventh week alone, which a file
  // writes as 10 and 11, and these look like masks themselves. In a term of 6 weeks both are cut
  // to no week at all.
  const weekMasks = ['', '1', '10', '11', '0000000001', '00000000001', '01', '1011', '1'.repeat(60)];
  // Teacher, place and notes take neighbouring texts, so they differ within a course. Where the
  // seed is divisible by 9, a course loses its first two rules, and one that had no more is left
  // without any.
  const courses = records.courses.map((course, number) =>
    course.copyWith({
      teacher: textAt(number).trim(),
      defaultLocation: textAt(number + 1).trim(),
      notes: textAt(number + 2),
      meetings: course.meetings.slice(seed % 9 === 0 ? 2 : 0).map((meeting, at) =>
        meeting.copyWith({
          weekMask: (weekMasks[(seed + number + at) % 12] ?? buildWeekMask(60, at ? 'odd' : 'even'))
            .slice(0, term.totalWeeks)
            .padEnd(term.totalWeeks, '0'),
        }),
      ),
    }),
  );
  const exceptions = adjustments.map((one, at) => one.copyWith({ reason: textAt(at).trim() }));
  const weekStart = term.firstWeekStart;
  const lessons = expandCourseOccurrences({
    ...{ term, courses, adjustments },
    firstDay: weekStart,
    lastDay: weekStart.addDays(6),
    statutoryDays: { statutoryDayMark: () => '' },
  });
  const weekdays = new Set([1, 2, 3, 4, 5, 6, 7]);
  return {
    ...{ term, courses, exceptions, weekStart, lessons, weekdays },
    ...{ showDates: true, showCourseColors: true, fontSize: 14 },
  };
}

test('200 terms come back from a workbook and from a CSV file as they were', async () => {
  for (let seed = 0; seed < 200; seed++) {
    const exported = randomExport(seed);
    const { term, courses, exceptions } = exported;
    const timetableUuid = 'imported_timetable';
    // An exception whose rule is not in the export gets no row in the file, so it is not expected
    // back. The new uuids count the exceptions that remain, which is why the filter comes before
    // the map.
    const hasRule = ({ courseUuid, meetingUuid }: CourseException) =>
      courses.some(
        ({ uuid, meetings }) => uuid === courseUuid && meetings.some(one => one.uuid === meetingUuid),
      );
    // The file does not carry the term's own uuid: the import sets a fixed one, also in the
    // courses and exceptions. Courses come back sorted by name, as the export writes them.
    const expected = {
      timetable: term.copyWith({ uuid: timetableUuid }),
      courses: courses
        .map(course => course.copyWith({ timetableUuid }))
        .sort((a, b) => (a.name < b.name ? -1 : 1)),
      exceptions: exceptions.filter(hasRule).map((exception, at) =>
        exception.copyWith({
          uuid: `imported_exception_${at + 1}`,
          timetableUuid,
          // No target date means the same as the original one.
          targetDate:
            exception.targetDate ?? (exception.action === 'reschedule' ? exception.originalDate : null),
        }),
      ),
      warnings: [],
    };
    const csv = strToU8(`\ufeff${await buildCompleteTimetableCsv(exported)}`);
    expect(await importTimetableCsvBytes(csv), `CSV ${seed}`).toEqual(expected);
    const workbook = await buildTimetableWorkbook(exported);
    expect(await importTimetableWorkbookBytes(workbook), `workbook ${seed}`).toEqual(expected);
  }
});

const sections = buildTimetableSections(randomExport(1));
const embedded = encodeEmbeddedTimetableCsv(sections);

function csvOf(text: string): Uint8Array {
  return strToU8(`课程表\r\n__CVCAL_COURSE_TABLE_IMPORT_DATA__,1,${encodeBase64(strToU8(text))}`);
}

test('long texts come back, also when somebody has sorted and changed the CSV file', async () => {
  const exported = randomExport(1);
  // Squares modulo 19,997 keep the code points between U+4E00 and U+9C1C, where a character takes
  // three bytes in UTF-8. One note is thus 90,000 bytes, or 120,000 characters of Base64, far more
  // than one piece of 24,000 holds.
  const notes = Array.from({ length: 30_000 }, (_, at) =>
    String.fromCodePoint(0x4e00 + ((at * at) % 19_997)),
  );
  const courses = exported.courses.map(course => course.copyWith({ notes: notes.join('') }));
  const lines = (await buildCompleteTimetableCsv({ ...exported, courses })).split('\r\n');
  const pieces = lines.filter(line => line.startsWith('__CVCAL'));
  expect(pieces[0]?.split(',')[2]).toHaveLength(24_000);
  // The pieces are reversed in place, so the length of the first one has to be checked before this
  // line. What is imported has them in the wrong order, without the tables for people, and ends in
  // a quote that nothing closes.
  const ofCsv = await importTimetableCsvBytes(strToU8([...pieces.reverse(), '=1+1,"'].join('\n')));
  const ofWorkbook = await importTimetableWorkbookBytes(
    await buildTimetableWorkbook({ ...exported, courses }),
  );
  expect(ofCsv.courses.map(course => course.notes)).toEqual(courses.map(course => course.notes));
  expect(ofWorkbook).toEqual(ofCsv);
});

// Base64 has no commas, so the semicolons replace separators only. In GBK just the title needs
// other bytes, since the rest is ASCII and the same in both encodings.
test.each([
  ['with semicolons', (text: string) => strToU8(text.replaceAll(',', ';'))],
  ['with quotes around each cell', (text: string) => strToU8(text.replace(/[^,\n\r]+/g, '"$&"'))],
  // These bytes are 课程表.
  [
    'in GBK',
    (text: string) => new Uint8Array([0xbf, 0xce, 0xb3, 0xcc, 0xb1, 0xed, ...strToU8(text.slice(3))]),
  ],
])('a CSV file that a spreadsheet has saved %s is read', async (_, saved) => {
  const bytes = csvOf(embedded);
  const read = await importTimetableCsvBytes(saved(strFromU8(bytes)));
  expect(read).toEqual(await importTimetableCsvBytes(bytes));
});

// Replacing a text changes its first match only, here the version in the header row. The case
// without its last cell cuts the text before it is encoded, so its Base64 is whole and the gap
// shows only in the tables.
test.each([
  ['of no encoding', new Uint8Array([0x41, 0xb0]), 'CSV 不是标准 UTF-8 编码。'],
  ['of another program', strToU8('课程,教师'), '不是Corvel日历导出的课程表 CSV，缺少回导数据'],
  ['without its last character', csvOf(embedded).slice(0, -1), 'CSV 回导数据损坏：内容不完整'],
  ['without its last cell', csvOf(embedded.slice(0, -2)), 'CSV 回导数据损坏：内容不完整'],
  ['with another text', csvOf('课程'), '不是Corvel日历课程表 CSV，请先从课程表导出标准模板'],
  ['of a later version', csvOf(embedded.replace(',1', ',2')), 'CSV 文件版本 2 高于当前支持版本'],
  ['of no version', csvOf(embedded.replace(',1', '')), 'CSV 文件版本无效'],
  ['without a table', csvOf(embedded.replace('[节次时间]', '[其他]')), 'CSV 缺少“节次时间”数据段'],
])('a CSV file %s is refused', async (_, bytes, message) => {
  await expect(importTimetableCsvBytes(bytes)).rejects.toThrow(message);
});

/** A workbook with the least that it needs, as another program may write it. */
function workbookOf(parts: Readonly<Record<string, string>> = {}): Uint8Array {
  // The sheet points to xl/data.xml, which has to come from the given parts. Added under a new
  // path, it lies last in the archive, where claimingSize expects it.
  const all = {
    'xl/workbook.xml': '<x:all xmlns:x="x"><x:sheet name="_导入数据" x:id="a"/></x:all>',
    'xl/_rels/workbook.xml.rels': '<all><Relationship Id="a" Target="/xl/data.xml"/></all>',
    ...parts,
  };
  return zipSync(Object.fromEntries(Object.entries(all).map(([path, text]) => [path, strToU8(text)])));
}

test('a workbook comes back after another program has saved it', async () => {
  const texts: string[] = [];
  const sheetRows = buildImportDataRows(sections).map(cells => {
    const written = cells.map((text, column) => {
      // Splits after the first character, so 课程表 becomes the runs 课 and 程表. The u flag keeps a
      // character of two units such as 𠮷 whole.
      const pieces = text.split(/(?<=^.)/u).map(piece => `<r><t>${xmlText(piece)}</t></r>`);
      return `<c r="${columnLetters(column)}" t="s"><v>${texts.push(`<si>${pieces.join('')}</si>`) - 1}</v></c>`;
    });
    return `<row>${written.join('')}</row>`;
  });
  // The data rows carry no numbers, so their order has to do. The added row is the last that a
  // worksheet can have, and its cell is empty.
  const saved = workbookOf({
    'xl/sharedStrings.xml': `<sst>${texts.join('')}</sst>`,
    'xl/data.xml': `<sheet>${sheetRows.join('')}<row r="1048576"><c r="A1048576"/></row></sheet>`,
  });
  expect(await importTimetableWorkbookBytes(saved)).toEqual(await importTimetableCsvBytes(csvOf(embedded)));
});

/** The archive with another size written for what lies in it last. */
function claimingSize(bytes: Uint8Array, size: number): Uint8Array {
  // Buffer.from copies, so plainSheet stays as it is for the other cases. The signature starts an
  // entry of the central directory, which has the uncompressed size 24 bytes further on.
  const file = Buffer.from(bytes);
  file.writeUInt32LE(size, file.lastIndexOf('PK\x01\x02') + 24);
  return file;
}

const plainSheet = workbookOf({ 'xl/data.xml': '<sheet><row><c><v>1</v></c></row></sheet>' });

// The end record has 22 bytes, so cutting 30 removes it whole. The sheet's data is 41 bytes long,
// more than the 9 it claims. The 21 MB of zeros are no archive either, so the size has to be
// checked before the structure.
test.each([
  ['that is none', strToU8('课程'), '文件不完整'],
  ['without its end', plainSheet.slice(0, -30), '文件不完整'],
  ['that says to hold 200 MB', claimingSize(plainSheet, 200 << 20), '文件过大'],
  ['that holds more than it says', claimingSize(plainSheet, 9), '内容已损坏'],
  ['of more than 20 MB', new Uint8Array(21 << 20), '文件超过 20 MB'],
  ['with a cell far away', workbookOf({ 'xl/data.xml': '<row><c r="XFD1048576"/></row>' }), '工作表的列过多'],
  [
    'with entities',
    workbookOf({ 'xl/data.xml': '<!DOCTYPE a [<!ENTITY b "bb">]><row><c><v>&b;</v></c></row>' }),
    '内容格式不正确（1:45: undefined entity.）',
  ],
])('a workbook %s is refused', async (_, bytes, message) => {
  await expect(importTimetableWorkbookBytes(bytes)).rejects.toThrow(
    `Excel 文件损坏或格式不受支持：${message}`,
  );
});

test.each([
  ['a workbook', zipSync({}), 'Excel 缺少工作簿信息'],
  [
    'our sheet',
    workbookOf({ 'xl/workbook.xml': '<all/>' }),
    '不是Corvel日历导出的课程表 Excel，缺少回导数据',
  ],
  ['what the sheet holds', workbookOf(), '无法读取 Excel 回导数据'],
  ['our texts', plainSheet, 'Excel 回导数据格式无效'],
])('a ZIP file without %s is refused', async (_, bytes, message) => {
  await expect(importTimetableWorkbookBytes(bytes)).rejects.toThrow(message);
});

test.each([
  ['高一/下学期 ', '高一_下学期_完整课程表'],
  [' ', '课程表_完整课程表'],
])('the file of term %j is called %s', (term, name) => {
  expect(completeTimetableFileName(term)).toBe(name);
});
