import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import type { TestAnswer } from '../../../host/testing/test_http.ts';
import { imageField } from './image_field.ts';
import { OcrService } from './ocr_service.ts';
import { parseTableResult, tableToMarkdown } from './ocr_table.ts';
import { textOfWords } from './word_lines.ts';

const address = 'https://own.example';
const never = new AbortController().signal;

function pngOf(width: number, height: number, length = 24): Uint8Array {
  const bytes = new Uint8Array(length);
  const view = new DataView(bytes.buffer);
  for (const [at, value] of [0x89504e47, 0x0d0a1a0a, 13, 0x49484452, width, height].entries())
    view.setUint32(at * 4, value);
  return bytes;
}

const photo = { name: 'a.png', type: 'image/png', bytes: pngOf(10, 10) };

/** A service that answers as the test says, by the last part of the path. */
async function start(answers: Readonly<Record<string, readonly TestAnswer[]>>) {
  const device = await createTestDevice({ assistant: { address, token: 'own' } });
  const left = new Map(Object.entries(answers).map(([path, list]) => [path, [...list]]));
  let tokens = 0;
  const asked: string[] = [];
  device.http.on(`GET ${address}/1.0/baidu/token?type=ocr`, () => ({
    body: JSON.stringify({ access_token: `t${++tokens}`, expires_in: 3600 }),
  }));
  device.http.on(`POST ${address}/rest/2.0/ocr/v1/*`, ({ url }) => {
    const [, path = '', token = ''] = /v1\/(\w+)\?access_token=(\w+)/.exec(url) ?? [];
    asked.push(`${path} ${token}`);
    const answer = left.get(path)?.shift();
    if (!answer) throw new Error(`The test has no answer for ${path}`);
    return answer;
  });
  const reader = new OcrService({ device, users: null });
  return { device, reader, asked, [Symbol.asyncDispose]: () => device.dispose() };
}

const json = (value: object): TestAnswer => ({ body: JSON.stringify(value) });
const cell = (row: number, column: number, words: string, span = 1) => ({
  ...{ row_start: row, row_end: row + 1, col_start: column, col_end: column + span, words },
});
const word = (words: string, left: number, top: number) => ({
  words,
  location: { left, top, width: 9, height: 20 },
});
const noTable = json({ tables_result: [] });
const limit = json({ error_code: 17, error_msg: '今天读不了更多图片了。' });

test.each<[string, Record<string, TestAnswer[]>, string, string[]]>([
  [
    'a table keeps its rows',
    { table: [json({ tables_result: [{ body: [cell(0, 0, '周一'), cell(1, 0, '高数')] }] })] },
    '表格识别（Markdown）：\n| 周一 |\n| --- |\n| 高数 |\n',
    ['table t1'],
  ],
  [
    'other texts have lines',
    { table: [noTable], general: [json({ words_result: [word('周五', 0, 0), word('开会', 20, 8)] })] },
    '周五 开会',
    ['table t1', 'general t1'],
  ],
  [
    'there may be none',
    { table: [noTable], general: [json({ words_result: [] })] },
    '',
    ['table t1', 'general t1'],
  ],
  [
    'one way that fails leaves the others',
    {
      table: [limit],
      general: [{ status: 500 }],
      general_basic: [json({ words_result: [{ words: '开会' }] })],
    },
    '开会',
    ['table t1', 'general t1', 'general_basic t1'],
  ],
  [
    'a token that has ended is fetched once more',
    { table: [json({ error_code: 111 }), noTable], general: [json({ words_result: [] })] },
    '',
    ['table t1', 'table t2', 'general t2'],
  ],
])('of a picture, %s', async (_, answers, text, requests) => {
  await using service = await start(answers);
  expect(await service.reader.recognizeText(photo, never)).toBe(text);
  expect(service.asked).toEqual(requests);
});

test('a picture that is not read says why, and holds nobody up', async () => {
  await using refused = await start({ table: [limit], general: [limit], general_basic: [limit, limit] });
  await expect(refused.reader.recognizeText(photo, never)).rejects.toThrow('今天读不了更多图片了。');

  await using ended = await start({ table: [json({ error_code: 110 }), json({ error_code: 110 })] });
  await expect(ended.reader.recognizeTable(photo, never)).rejects.toThrow('表格识别失败');
  expect(ended.asked).toEqual(['table t1', 'table t2']);

  await using silent = await start({});
  const { device } = silent;
  device.http.on(`POST ${address}/*`, () => new Promise(() => {}));
  const late = silent.reader.recognizeTable(photo, never);
  await expect.poll(() => device.http.requests.length).toBe(2);
  device.clock.advance(35_000);
  await expect(late).rejects.toThrow('请求超时，请稍后重试。');

  const stop = new AbortController();
  const stopped = silent.reader.recognizeText(photo, stop.signal);
  await expect.poll(() => device.http.requests.length).toBe(3);
  stop.abort();
  await expect(stopped).rejects.toThrow('canceled');
  expect(device.http.requests).toHaveLength(3);
});

test('a merged cell has its text in each place, and nothing from outside makes a table endless', () => {
  const table = parseTableResult({
    tables_result: [
      {
        body: [
          cell(1, 0, '课 | 表', 2),
          cell(2, 1, '高数\n教一'),
          { ...cell(1, 1, '盖住'), row_start: '1', row_end: '3' },
          { ...cell(9, 9, '没有'), row_end: 9 },
        ],
      },
    ],
  });
  expect(table).toEqual([
    ['', ''],
    ['课 | 表', '课 | 表'],
    ['', '高数\n教一'],
  ]);
  expect(tableToMarkdown(table ?? [])).toContain(
    '| 课 \\| 表 | 课 \\| 表 |\n| --- | --- |\n|  | 高数 教一 |',
  );
  for (const body of [[cell(0, 0, ' ')], [cell(200, 0, 'a')], [cell(0, 50, 'a')], 'x'])
    expect(parseTableResult({ tables_result: [{ body }] })).toBeNull();
});

test('words stand in the order of reading, also where the photo is not quite level', () => {
  const words = [
    word('三点', 80, 8),
    word(' ', 0, 0),
    word('地点', 0, 41),
    word('周五', 0, 0),
    word('教室', 80, 48),
  ];
  expect(textOfWords(words)).toBe('周五 三点\n地点 教室');
});

test('a picture goes as it is, unless whoever reads it would refuse it', async () => {
  const jpeg = new Uint8Array([0xff, 0xd8, 0xff, 0xe0, 0, 4, 0, 0, 0xff, 0xc0, 0, 11, 8, 0x10, 1, 0, 9, 1]);
  const qualities: number[] = [];
  const draw = (size: number) => async () => ({
    async convertToBlob({ quality }: { readonly quality: number }) {
      qualities.push(quality);
      return new Blob([new Uint8Array(quality > 0.8 ? size : size / 2)]);
    },
  });
  const table: readonly [string, Uint8Array, number, number[]][] = [
    ['as it is', pngOf(4096, 3000), 0, []],
    ['too wide', pngOf(4097, 3000), 9, [0.88]],
    ['too high', jpeg, 9, [0.88]],
    ['too long once it is encoded', pngOf(3000, 2000, 3_200_000), 9, [0.88]],
    ['of another kind', new TextEncoder().encode('BM……'), 6_000_000, [0.88, 0.74]],
  ];
  for (const [name, bytes, size, expected] of table) {
    qualities.length = 0;
    await imageField(bytes, draw(size));
    expect([name, qualities]).toEqual([name, expected]);
  }
  await expect(imageField(new Uint8Array(9), draw(9_000_000))).rejects.toThrow('请裁剪到课表区域后重试');
  await expect(imageField(new Uint8Array(31_457_281))).rejects.toThrow('图片过大，请裁剪后重试。');
});
