import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { findZone } from '../../calendar_core/time/zone_database.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { todoSchema } from '../store/todo_schema.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { exportShownTodosCsv, exportTodosCsv, importTodosCsv } from './todo_files.ts';

let device: TestDevice;
let services: Services;
let tagId: string;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  const timeZone = findZone('Asia/Shanghai');
  if (!timeZone) throw new Error('No such zone');
  // Expected values rest on both settings: the date goes into the name of the saved file, and the
  // zone into the times within it.
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10), timeZone });
  services = await startServices(device);
  tagId = (await services.get(todoTagManagerKey).addTag(new TodoTag({ name: '学习', color: 1 }))).id;
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

const todos = () => services.get(todoManagerKey);
const titles = () => todos().todos.map(({ title }) => title);

/**
 * Text is encoded as UTF-8, while an array of numbers goes in as raw bytes, for files in other
 * encodings. Returns the text of the current toast, or undefined if there is none.
 */
async function read(file: string | readonly number[]): Promise<string | undefined> {
  const bytes = typeof file === 'string' ? new TextEncoder().encode(file) : new Uint8Array(file);
  device.userFiles.picked = [{ name: '待办.csv', type: 'text/csv', bytes }];
  await importTodosCsv(services);
  return services.get(toastCenterKey).toast.value?.text;
}

async function exported(): Promise<string> {
  await exportTodosCsv(services, todos().todos);
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(device.userFiles.saved.at(-1)?.bytes);
}

test('a file comes back as it was written, in the time of the device and as text alone', async () => {
  const items = [
    new TodoItem({
      ...{ title: '发邮件, "急"', start: DateTime.wall(2027, 1, 7, 9), startTimezone: 'America/New_York' },
      ...{ priority: 'high', listId: 'work', tagIds: [tagId], star: true, description: '第一行\n第二行' },
    }),
    new TodoItem({ title: '=1+1', start: DateTime.wall(2027, 1, 8), allDay: true, isCompleted: true }),
  ];
  await todos().change(edit => {
    for (const item of items) edit.addTodo(item);
  });
  const file = await exported();
  expect(file).toBe(
    [
      '\ufeff待办,优先级,截止日期,全天,清单,标签,星标,已完成,备注',
      '"发邮件, ""急""",高,2027-01-07 22:00,否,工作,学习,是,否,"第一行\n第二行"',
      "'=1+1,无,2027-01-08,是,收集箱,,否,是,",
    ].join('\r\n'),
  );
  expect(device.userFiles.saved[0]?.name).toBe('待办_20270106.csv');

  expect(await read(file)).toBe('已导入 0 条待办，另有 2 条已存在');
  await todos().change(edit => {
    for (const { id } of items) edit.deleteTodo(id);
  });
  expect(await read(file)).toBe('已导入 2 条待办');
  // The zone of New York is not in the file, yet the new export is the same, because the time was
  // already written in that of the device.
  expect(await exported()).toBe(file);
});

test('a tag whose name holds a semicolon comes back, and so do those beside it', async () => {
  const { id } = await services.get(todoTagManagerKey).addTag(new TodoTag({ name: '工作;急', color: 1 }));
  // The longest known name has two parts, so two are tried at each place before one: 学习;工作 fails
  // and 学习 is found, then 工作;急 is found whole, and 没有 is left as missing.
  await read('待办,标签\n甲,"学习;工作;急;没有"\n乙,工作;急\n丙,急;学习');
  expect(todos().todos.map(({ tagIds }) => tagIds)).toEqual([[tagId, id], [id], [tagId]]);
  const file = await exported();
  expect(await read(file)).toBe('已导入 0 条待办，另有 3 条已存在');
});

test('a file of a Chinese spreadsheet: GBK, dates with strokes, lines within cells', async () => {
  // The text in UTF-8: 待办,截止日期,备注 / 买菜,2024/5/1,"a\nb" / 开会,2024/5/1 9:30, / 甲,2024/13/1,
  const gbk = [
    ...[0xb4, 0xfd, 0xb0, 0xec, 0x2c, 0xbd, 0xd8, 0xd6, 0xb9, 0xc8, 0xd5, 0xc6, 0xda, 0x2c, 0xb1, 0xb8],
    ...[0xd7, 0xa2, 0x0d, 0x0a, 0xc2, 0xf2, 0xb2, 0xcb],
    ...new TextEncoder().encode(',2024/5/1,"a\nb"\r\n'),
    ...[0xbf, 0xaa, 0xbb, 0xe1],
    ...new TextEncoder().encode(',2024/5/1 9:30,\r\n'),
    ...[0xbc, 0xd7],
    ...new TextEncoder().encode(',2024/13/1,\r\n'),
  ];
  await read(gbk);
  // A date without a time makes a whole day, one with a colon does not. There is no month 13, so
  // the last row keeps its title and loses its date.
  expect(todos().todos).toMatchObject([
    { title: '买菜', start: DateTime.wall(2024, 5, 1), allDay: true, description: 'a\nb', listId: 'inbox' },
    { title: '开会', start: DateTime.wall(2024, 5, 1, 9, 30), allDay: false, description: null },
    { title: '甲', start: null },
  ]);
});

test('read twice, a file adds nothing, whatever was done meanwhile; its equal rows stay apart', async () => {
  const file = 'title,allDay,star,list,tags\n甲,TRUE,true,没有,学习; ;没有\n乙\n,,\n乙\n';
  expect(await read(file)).toBe('已导入 3 条待办。这里没有的清单和标签没有带上：「没有」');
  const [first] = todos().todos;
  expect(first).toMatchObject({ title: '甲', allDay: true, star: false, listId: 'inbox', tagIds: [tagId] });
  await services.get(todoTicksKey).toggleTodoCompletion(first?.id ?? '');
  // The tag 没有 now exists but the list of that name does not, so the toast still names it.
  await services.get(todoTagManagerKey).addTag(new TodoTag({ name: '没有', color: 1 }));
  const missing = '。这里没有的清单和标签没有带上：「没有」';
  expect(await read(file)).toBe(`已导入 0 条待办，另有 3 条已存在${missing}`);
  expect(await read(`${file}乙\n`)).toBe(`已导入 1 条待办，另有 3 条已存在${missing}`);
  expect(titles()).toEqual(['甲', '乙', '乙', '乙']);
});

test('what is done in the other program by now is ticked here, unless it was touched, and never there twice', async () => {
  await read('待办,已完成\n甲,否\n乙,否\n丙,是');
  // Ten minutes pass, so that the star is set on 乙 clearly later than the import.
  device.clock.advance(600_000);
  const [, second] = todos().todos;
  await todos().updateTodo(second?.id ?? '', todo => todo.copyWith({ star: true }));
  // 甲 is untouched and gets ticked. 乙 was changed here and stays open, and 丙 stays done although
  // the file now says 否. These two make up the 2 known rows.
  expect(await read('待办,已完成\n甲,是\n乙,是\n丙,否')).toBe(
    '已导入 0 条待办，1 条标为已完成，另有 2 条已存在',
  );
  expect(
    todos()
      .todos.map(({ title, isCompleted }) => [title, isCompleted])
      .sort(),
  ).toEqual([
    ['丙', true],
    ['乙', false],
    ['甲', true],
  ]);

  await exportShownTodosCsv(
    services,
    todos().todos.filter(({ isCompleted }) => !isCompleted),
  );
  expect(services.get(toastCenterKey).toast.value?.text).toBe('已保存 1 条待办，不含已完成的');
});

test('the list shows equal todos in the order of the file', async () => {
  await read('待办\n甲\n乙\n丙\n丁\n戊');
  const shown = todos().sortedTodos();
  // These titles are not in the order of their code points, so a sort by title would show up here.
  expect(shown.map(({ title }) => title).join('')).toBe('甲乙丙丁戊');
});

test('a file that cannot be stored as a whole adds nothing, and can be read again', async () => {
  const database = await device.databases.open('todos.db', todoSchema);
  // The trigger lets 甲 and 乙 through and fails at the third row, so the test proves that the rows
  // before a failure are taken back too.
  await database.execute(
    "CREATE TRIGGER full BEFORE INSERT ON todos WHEN NEW.title = '丙' BEGIN SELECT RAISE(ABORT, 'full'); END",
  );
  vi.spyOn(console, 'error').mockReturnValue();
  await read('待办\n甲\n乙\n丙');
  expect(titles()).toEqual([]);
  await database.execute('DROP TRIGGER full');
  await read('待办\n甲\n乙\n丙');
  expect(titles()).toEqual(['甲', '乙', '丙']);
});

// The first file needs its data row: with a heading alone, parseTodoCsv returns an empty result
// before it looks for the title column, as the third case shows.
test.each([
  ['标题,日期\n甲,1', '缺少必要的列：待办/title，无法导入。'],
  [[0x41, 0xb0], '导入失败：文件编码不受支持，请保存为 UTF-8、UTF-16 或 GBK CSV。'],
  ['待办', '已导入 0 条待办'],
])('%j is answered with %s', async (file, answer) => {
  expect(await read(file)).toBe(answer);
});

test('a list and a tag that are made later get what a file has for them', async () => {
  const file = '待办,清单,标签\n买菜,家里,周末\n读书,,';
  await read(file);
  const { id } = await services.get(todoTagManagerKey).addTag(new TodoTag({ name: '周末', color: 1 }));
  // The list 家里 is still missing, so the toast goes on after these words; hence toContain rather
  // than toBe.
  expect(await read(file)).toContain('已导入 0 条待办，1 条归入了清单和标签，另有 1 条已存在');
  expect(todos().todos.find(({ title }) => title === '买菜')?.tagIds).toEqual([id]);
  expect(await read(file)).toContain('另有 2 条已存在');
});
