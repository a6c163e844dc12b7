/*
 * Takes tracker records out to CSV and back in on a test device: records are stored, the saved
 * bytes are decoded, and the same or an altered text is picked for import. Only the export dialog
 * and the import introduction are replaced; the question before an import is answered through the
 * presenter, and the outcome is read from the toast. The helpers share `device`, `services` and
 * `trackers`, which are set anew before each test. A test that reopens the device must therefore
 * assign all three again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { type RecordManager, recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { ExportRangeState, RecordExportFilter } from './export_range.ts';
import { exportTrackerCsv } from './export_tracker_csv.tsx';
import { importTrackerCsv } from './import_tracker_csv.tsx';

/**
 * The mocked module is loaded by the imports above, before an ordinary constant would have its
 * value, so the function has to be hoisted along with `vi.mock`.
 */
const showRecordExportDialog = vi.hoisted(() => vi.fn());
vi.mock('./record_export_dialog.tsx', () => ({ showRecordExportDialog }));
vi.mock('./import_introduction.tsx', () => ({ showImportIntroduction: async () => true }));

let device: TestDevice;
let services: Services;
let trackers: RecordManager;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // Expected file names end with this day (`20280303`), and the last seven days are counted back
  // from it.
  device = await createTestDevice({ now: DateTime.wall(2028, 3, 3, 10) });
  services = await startServices(device);
  trackers = services.get(recordManagerKey);
});
afterEach(() => device.dispose());

const message = () => services.get(toastCenterKey).toast.value?.text;

const record = (name: string, time: DateTime, fields: Partial<TrackerRecord> = {}) =>
  new TrackerRecord({ name, ...recordTimeOf(time), ...fields });

/**
 * Gives the text of the file saved last. An export that saves nothing therefore gives an earlier
 * file's text, or an empty one, so a test for that has to count `saved` instead. `ignoreBOM` keeps
 * the byte order mark in the text, where it can be compared.
 */
async function exported(name: string, filter = new RecordExportFilter()): Promise<string> {
  showRecordExportDialog.mockResolvedValueOnce(filter);
  await exportTrackerCsv(services, name);
  return new TextDecoder('utf-8', { ignoreBOM: true }).decode(device.userFiles.saved.at(-1)?.bytes);
}

/** Imports a file. Gives what the user is asked, if there is anything new, and what they are told in the end. */
async function imported(text: string, whileAsked?: () => Promise<unknown>) {
  const presenter = services.get(presenterKey);
  device.userFiles.picked = [{ name: 'a.csv', type: 'text/csv', bytes: new TextEncoder().encode(text) }];
  let isDone = false;
  // `finally` sets the flag on failure too, so the wait below ends either way, and `await done`
  // still throws the error.
  const done = importTrackerCsv(services).finally(() => {
    isDone = true;
  });
  // An import may end without asking anything, for instance when all rows are duplicates. Waiting
  // for the dialog alone would then never succeed.
  await vi.waitUntil(() => isDone || presenter.layers.some(({ open }) => open));
  let question = '';
  // `whileAsked` runs after the question was put together and before it is answered, so what it
  // stores is not in the counts of the question.
  if (!isDone) {
    await whileAsked?.();
    question = await answerConfirm(presenter);
  }
  await done;
  return { question, told: message() };
}

test('a file brings back what was deleted, also after a spreadsheet has saved it, and nothing twice', async () => {
  const morning = DateTime.wall(2028, 1, 5, 7, 5);
  // Several of these share day and minute and differ only in type, description or sign, so a
  // comparison that leaves out one of these would take two records for one.
  await trackers.createRecords([
    record('用药', morning, { type: '维C' }),
    record('用药', morning, { type: '鱼油', desc: '饭后, "温水"\n一杯' }),
    record('用药', morning, { type: '鱼油' }),
    record('用药', morning.addDays(1), { value: '4.0', unit: '片', desc: '=1+1' }),
    record('用药', morning.addDays(1), { value: '-4.0', unit: '片' }),
  ]);
  const file = await exported('用药');
  // The newest record comes first, and within the same minute the one created last. A description
  // that begins with `=` gets an apostrophe, while the value -4.0 stays as it is. The line break
  // inside the quoted text is a bare `\n`, so splitting at `\r\n` leaves that row whole.
  expect(file.split('\r\n')).toEqual([
    '\ufeff记录,数值,单位,日期,时间,描述,类型',
    '用药,-4.0,片,2028/1/6,07:05,,',
    "用药,4.0,片,2028/1/6,07:05,'=1+1,",
    '用药,,,2028/1/5,07:05,,鱼油',
    '用药,,,2028/1/5,07:05,"饭后, ""温水""\n一杯",鱼油',
    '用药,,,2028/1/5,07:05,,维C',
  ]);
  expect([device.userFiles.saved[0]?.name, message()]).toEqual([
    'cvcal_用药_20280303.csv',
    '已导出 5 条追踪记录',
  ]);
  // Rewrites the cells as a spreadsheet might: 4.0 becomes 4, 07:05 becomes 07:05:00 AM, and
  // 2028/1/6 becomes 28年1月6日. All five rows must still match their records, also the one whose
  // description has the apostrophe in front.
  const resaved = file
    .replaceAll('4.0', '4')
    .replaceAll('07:05', '07:05:00 AM')
    .replaceAll(/2028\/1\/(\d)/g, '28年1月$1日');
  expect((await imported(resaved)).told).toBe('没有可导入的新记录，已跳过 5 条重复数据。');

  // Of two records that differ in their texts alone, the right one comes back.
  const gone = trackers.recordsOfName('用药').find(({ desc }) => desc.includes('温水'));
  await trackers.deleteRecord(gone?.id ?? '');
  expect((await imported(resaved)).told).toBe('已导入 1 条记录，跳过 4 条重复数据。');
  expect(trackers.recordsOfName('用药').filter(({ desc }) => desc.includes('温水'))).toHaveLength(1);

  await trackers.deleteItem('用药');
  // With the item gone, all five rows are new. The export after it equals the first one, so the
  // order within a minute comes back as well.
  expect((await imported(file)).told).toBe('已导入 5 条记录，跳过 0 条重复数据。');
  expect(await exported('用药')).toBe(file);
});

test('amounts are those of spreadsheets, and each is there once', async () => {
  const file = (amount: string) => `记录,日期,数值,单位\n营业额,2028/1/5,"${amount}",元`;
  // Stored as 1280.5, without sign, comma and last zero, which makes the second file a duplicate.
  // The quotes keep the comma inside the cell.
  await imported(file('¥1,280.50'));
  await imported(file('1280.5'));
  expect(trackers.recordsOfName('营业额')).toMatchObject([{ value: '1280.5', unit: '元' }]);
});

test('a day and its time may stand in one cell', async () => {
  // There is no time column, so 13:15 can only come from the date cell.
  await imported('记录,日期,数值,单位\n体重,2028/1/5 13:15,65,公斤');
  expect(trackers.recordsOfName('体重')).toMatchObject([{ day: 5, hour: 13, minute: 15 }]);
});

test('rows without category and description are read where a spreadsheet has left out their last cells', async () => {
  const days = [5, 6, 7].map(day => DateTime.wall(2028, 1, day, 7));
  await trackers.createRecords(days.map((day, place) => record('体重', day, { value: `${70 + place}` })));
  const file = await exported('体重');
  await trackers.deleteItem('体重');
  // In multiline mode `$` also matches before `\r`, so each data row loses its two empty last
  // cells and has five where the header has seven.
  expect((await imported(file.replaceAll(/,,$/gm, ''))).told).toBe('已导入 3 条记录，跳过 0 条重复数据。');
  expect(await exported('体重')).toBe(file);
});

test('records that were stored under a name with another blank are not added again', async () => {
  await trackers.createRecord(record('读书', DateTime.wall(2028, 1, 5, 7), { value: '30' }));
  const database = await device.openFile('records.db');
  // Written straight into the table, so that the stored name ends with a blank while the test goes
  // on asking for the clean one. The services have to start again to read it.
  await database.execute("UPDATE records SET name = '读书 '");
  device = await device.reopen();
  services = await startServices(device);
  trackers = services.get(recordManagerKey);
  const file = await exported('读书');
  expect((await imported(file)).told).toBe('没有可导入的新记录，已跳过 1 条重复数据。');
});

test('the user sees what will be added; what was added elsewhere meanwhile is not added again', async () => {
  await trackers.createRecord(record('体重', DateTime.wall(2028, 1, 15, 7, 30), { value: '64' }));
  const file = [
    'time,name,date,value,other',
    '7:30:00, 体重\u200b ,2028-01-15,65,',
    '07:30,体重,2028/1/15,64.00,',
    ',跑步,2028/01/16,5,',
    ',跑步,2028/01/16,5,',
    ',,,,',
    ',跑步,2028/2/30,5,',
    '24:00,跑步,2028/2/3,5,',
    ',跑步,2028/2/3',
    ',\u200b,2028/2/3,5,',
  ].join('\n');
  // Four rows are valid: 体重 with 65, 体重 with 64.00, which equals the stored 64, and 跑步 twice.
  // Equal rows of one file both count as new, hence three to add. The 跑步 stored meanwhile uses up
  // one of the two, so two are added and two skipped. Unreadable are 30 February, 24:00, the row
  // that stops after its date and the name of invisible blanks; the row of commas is not counted.
  const { question, told } = await imported(file, () =>
    trackers.createRecord(record('跑步', DateTime.wall(2028, 1, 16), { value: '5' })),
  );
  expect(question.split('\n')).toEqual([
    '确认导入追踪记录: 将保留文件中的 2 个类别：体重、跑步。',
    '',
    '文件有效记录：4 条',
    '无法识别：4 行',
    '将新增：3 条',
    '已跳过重复：1 条',
    '同一分钟但数值不同：1 条',
    '',
    '同一分类、时间和数值相同的记录会跳过，不重复新增。',
    '数值不同的记录会独立保留。',
  ]);
  expect(told).toBe('已导入 2 条记录，跳过 2 条重复数据。');
  expect(trackers.recordsOfName('跑步')).toHaveLength(2);
});

/**
 * All rows are equal, yet 2000 of them are added with none skipped: only stored records make a row
 * a duplicate.
 */
const rows = (count: number) => `name,date\n${'a,2028-1-1\n'.repeat(count)}`;

test.each([
  ['nothing', '', '未找到有效记录，请检查记录名称、日期和时间的格式。'],
  ['no dates', '记录,Date\n甲,2028-1-1', 'CSV 解析失败：缺少必要的列（日期/date），无法导入。'],
  ['no names', '日期\n2028-1-1', 'CSV 解析失败：缺少必要的列（记录/name），无法导入。'],
  ['half a row', '记录,日期\n"甲,2028-1-1', 'CSV 解析失败：CSV引号未闭合，文件可能不完整。'],
  ['too much', rows(2001), '单次最多导入 2000 条，本文件有 2001 条有效记录。请拆分后重试。'],
  ['as much as it may be', rows(2000), '已导入 2000 条记录，跳过 0 条重复数据。'],
])('a file with %s', async (_, text, told) => {
  expect((await imported(text)).told).toBe(told);
});

test('a file is stored whole or not at all', async () => {
  const file = await device.openFile('records.db');
  // The third insert fails after two have gone through, so those two and their item must be gone
  // again afterwards.
  await file.execute(
    "CREATE TRIGGER full BEFORE INSERT ON records WHEN NEW.value = '3' BEGIN SELECT raise(ABORT, 'full'); END",
  );
  vi.spyOn(console, 'error').mockReturnValue();
  await imported('name,date,value\n甲,2028-1-1,1\n甲,2028-1-1,2\n甲,2028-1-1,3');
  expect(trackers.hasAnyTracker).toBe(false);
});

test('of a locked tracker nothing goes out or in without a proof', async () => {
  await trackers.createRecord(record('体重', device.clock.now, { value: '64' }));
  // Exported before the item is locked, so that there is a file to import, and one saved file to
  // count from.
  const file = await exported('体重');
  await trackers.changeCategory('体重', item => item.copyWith({ isLock: true }));
  const prove = vi.fn(async () => false);
  services.provide(identityProofKey, { canAuthenticate: async () => true, authenticateToOpenNote: prove });
  await exported('体重');
  // With 65 the row would be new, so the empty question shows that the import stopped at the
  // refused proof and not for want of new records.
  expect((await imported(file.replace('64', '65'))).question).toBe('');
  expect([device.userFiles.saved.length, trackers.recordsOfName('体重').length]).toEqual([1, 1]);
  expect(prove.mock.calls).toEqual([
    ['导出包含锁定分类的追踪记录', '验证追踪记录'],
    ['导入包含锁定分类的追踪记录', '验证追踪记录'],
  ]);
});

test('the range to export goes by calendar days', async () => {
  const days = [
    DateTime.wall(2028, 2, 25, 23, 59),
    DateTime.wall(2028, 2, 26),
    DateTime.wall(2028, 3, 3, 23),
  ];
  await trackers.createRecords(days.map(day => record('a/b:c', day)));
  // Seven days back from 3 March, that day included, begin on 26 February, as 2028 has a 29
  // February. The record of 25 February 23:59 is out, midnight of the 26th is in, and so is 23:00
  // today, though the clock says 10:00.
  const range = new ExportRangeState({ services, name: 'a/b:c' });
  expect(range.preview).toBe('将导出 3 条记录');
  range.choose('last7Days');
  expect(range.preview).toBe('将导出 2 条记录');
  // The header and two records.
  expect((await exported('a/b:c', range.filter)).split('\r\n')).toHaveLength(3);
  expect(device.userFiles.saved[0]?.name).toBe('cvcal_a_b_c_20280226-20280303_20280303.csv');
  range.choose('custom');
  expect(range.preview).toBe('将导出 1 条记录');
  // This start lies after the end of the range, so the preview tells the reason and nothing is
  // counted.
  range.setCustom({ start: DateTime.wall(2028, 3, 4) });
  expect([range.preview, range.count]).toEqual(['开始日期不能晚于结束日期', 0]);
});
