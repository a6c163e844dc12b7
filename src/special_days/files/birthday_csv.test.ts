/*
 * Checks the reading of birthday files, first line by line with accepted and refused spellings,
 * then as bytes in which encodings and line ends are mixed.
 */
import { expect, test } from 'vitest';
import { parseBirthdayCsv, parseBirthdayCsvLine } from './birthday_csv.ts';
import { gbkFile } from './fixtures/gbk_file.ts';

test.each([
  ['张三,1987-12-25,公历', '张三 1987-12-25'],
  ['李四, 08-26 ,旧历', '李四 0-8-26 农历'],
  ['张三,1987年12月25日', '张三 1987-12-25'],
  ['张三,1987－12－25,其他', '张三 1987-12-25'],
  ['张三,1850/12/25', '张三 0-12-25'],
  ['张三,02-29', '张三 0-2-29'],
  ['张三,2025-闰06-01,农历', '张三 2025-闰6-1 农历'],
  ['张三,2023-02-29', null],
  ['张三,12a-25', null],
  ['张三,25', null],
  [' ,12-25', null],
  ['张三,12-25,公历,x', null],
  ['张三,01-31,农历', null],
])('the line %s says %s', (line, text) => {
  const row = parseBirthdayCsvLine(line);
  // Year 0 means that no year is known, so a written year out of range, such as 1850, shows as 0
  // here.
  const said = row && `${row.name} ${row.year}-${row.isLeapMonth ? '闰' : ''}${row.month}-${row.day}`;
  expect(said && said + (row?.isLunar ? ' 农历' : '')).toBe(text);
});

test('a file may mix encodings, line ends and lines that say nothing', () => {
  // The blank line counts nowhere, the heading is the one invalid line, and the three GBK lines
  // follow the UTF-8 one.
  const mixed = [...new TextEncoder().encode('\ufeff张三,12-25\n\n姓名,生日\r\n'), ...gbkFile];
  const { rows, ...counts } = parseBirthdayCsv(Uint8Array.from(mixed));
  expect(rows.map(({ name }) => name)).toEqual(['张三', '王五', '张三', '李四']);
  expect(counts).toEqual({ invalidCount: 1, gbkCount: 3 });
});
