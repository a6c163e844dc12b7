import { expect, test } from 'vitest';
import { plainCsvDate } from './csv_date.ts';
import { csvTextField, readCsvText } from './csv_field.ts';
import { decodeCsvBytes } from './decode_csv.ts';
import { parseCsv } from './parse_csv.ts';

test.each([
  ['a,"b,c","d""e"\r\n', [['a', 'b,c', 'd"e']]],
  ['a\rb\n\nc', [['a'], ['b'], [''], ['c']]],
  [',', [['', '']]],
  ['""', [['']]],
  ['a,"1\r\n2"\nb', [['a', '1\r\n2'], ['b']]],
  ['', []],
])('rows and cells of %j', (text, rows) => {
  expect(parseCsv(text)).toEqual(rows);
  expect(parseCsv(text, { lenient: true })).toEqual(rows);
});

test.each([
  ['5" 螺丝,6"\n甲', [['5" 螺丝', '6"'], ['甲']], '格式不正确'],
  ['"甲"乙,丙', [['甲乙', '丙']], '格式不正确'],
  ['甲, "乙,丙"', [['甲', '乙,丙']], '格式不正确'],
  ['"甲,乙""\n丙,"丁"', [['甲,乙"\n丙,丁"']], '格式不正确'],
  ['"甲\n乙,丙', [['甲'], ['乙', '丙']], '引号未闭合'],
])('quotes of %j that do not fit', (text, rows, message) => {
  expect(parseCsv(text, { lenient: true })).toEqual(rows);
  expect(() => parseCsv(text)).toThrow(message);
});

test.each([
  ['UTF-8', [0xe4, 0xbd, 0xa0], '你'],
  ['UTF-8 with its mark', [0xef, 0xbb, 0xbf, 0x41], '\ufeffA'],
  ['GBK', [0xc4, 0xe3, 0x2c, 0x41], '你,A'],
  ['UTF-16', [0xff, 0xfe, 0x60, 0x4f], '你'],
  ['UTF-16, the other way round', [0xfe, 0xff, 0x4f, 0x60], '你'],
])('a file in %s', (_, bytes, text) => {
  expect(decodeCsvBytes(new Uint8Array(bytes))).toBe(text);
});

test.each([
  [[0xff, 0xfe, 0x41], 'UTF-16 文件字节数不完整。'],
  [[0xff, 0xfe, 0x00, 0xd8], 'UTF-16 文件包含无效字符。'],
  [[0xef, 0xbb, 0xbf, 0xc4, 0xe3], 'UTF-8 文件包含无效字符，请检查文件编码。'],
  [[0x41, 0xb0], '文件编码不受支持，请保存为 UTF-8、UTF-16 或 GBK CSV。'],
])('bytes that are no text: %j', (bytes, message) => {
  expect(() => decodeCsvBytes(new Uint8Array(bytes))).toThrow(message);
});

test.each([
  ['-买菜', "'-买菜"],
  ['=HYPERLINK("x")', `"'=HYPERLINK(""x"")"`],
  ["'=1", "''=1"],
  ["'90 年代", "'90 年代"],
  ['买菜', '买菜'],
])('%j is a text for every spreadsheet', (text, written) => {
  expect(csvTextField(text)).toBe(written);
  expect(parseCsv(written).flat().map(readCsvText)).toEqual([text]);
});

test.each([
  ['26年1月5日', '2026/1/5'],
  ['99年12月31日', '1999/12/31'],
  ['2026年1月5日 9:30', '2026/1/5 9:30'],
  ['2026-01-05', '2026-01-05'],
])('%s is the date %s', (text, date) => {
  expect(plainCsvDate(text)).toBe(date);
});
