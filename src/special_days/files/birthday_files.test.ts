/*
 * Runs the import and the export of birthdays against started services on a test device, with only
 * the preview replaced by a mock. Files go in through the device's picked files and come out
 * through its saved ones, and the toast tells how each run ended. The tests follow birthdays
 * through renaming, deletion, a split series and a full round trip, since an import must recognise
 * them after each of these. Each test starts with a new device and new services, so no events are
 * carried over.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { deleteFromEventSeries, editEventSeries } from '../../events/series/edit_event_series.ts';
import { moveItem } from '../../events/series/move_item.ts';
import { type EventManager, eventManagerKey } from '../../events/store/event_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { newSpecialDay } from '../form/special_day_event.ts';
import { exportBirthdays, importBirthdays } from './birthday_files.tsx';
import { gbkFile } from './fixtures/gbk_file.ts';

/**
 * Vitest moves vi.mock above the imports, so the function that its factory returns has to be made
 * in vi.hoisted to exist by then.
 */
const { showBirthdayImportPreview } = vi.hoisted(() => ({ showBirthdayImportPreview: vi.fn() }));
vi.mock('./show_birthday_import_preview.tsx', () => ({ showBirthdayImportPreview }));

let device: TestDevice;
let services: Services;
let events: EventManager;
const today = DateTime.wall(2026, 12, 30);
const utf8 = (text: string) => new TextEncoder().encode(text);
beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  // The mocked preview answers with all rows that were read, as if the user confirmed the first
  // choice unchanged.
  showBirthdayImportPreview.mockReset().mockImplementation(async (_, read) => read.rows);
  device = await createTestDevice({ now: today.with({ hour: 9, minute: 5 }) });
  services = await startServices(device);
  events = services.get(eventManagerKey);
});
afterEach(() => device.dispose());

const told = () => services.get(toastCenterKey).toast.value?.text;

async function importFile(bytes: Uint8Array): Promise<string | undefined> {
  device.userFiles.picked = [{ name: '生日.csv', type: 'text/csv', bytes }];
  await importBirthdays(services);
  return told();
}

async function addBirthday(name: string, month: number, day: number, isLunar = false): Promise<void> {
  // Lunar birthdays are marked as leap months, too. A file cannot carry that mark, so the round
  // trip below also shows that a birthday is recognised without it.
  const date = { year: 0, month, day, isLunar, isLeapMonth: isLunar };
  const event = newSpecialDay('birthday', { name, date }, today);
  if (event) await events.addEvent(event);
}

test('an import adds what is new, and nothing a second time, whatever was renamed since', async () => {
  await addBirthday('王五', 2, 29);
  // The file holds 王五, 张三 and 李四. 王五 was added by hand and has no id from an import, so it is
  // found by its name and date.
  expect(await importFile(gbkFile)).toBe('已导入 2 条，跳过 1 条已存在生日');
  const added = events.events.find(({ title }) => title === '李四');
  expect(added).toMatchObject({
    categoryId: 'default_category_birthday',
    specialData: { type: 'birthday', isLunar: true, originYear: 0, lunarMonth: 8, lunarDay: 26 },
    reminders: [{ trigger: { type: 'afterStart' } }],
  });
  // After the new title, name and date no longer match the row. Only the id, which is made from
  // the row's text, still tells that 李四 is there.
  await events.saveEvent(added?.id ?? '', event => event.copyWith({ title: '小四' }));
  expect(await importFile(gbkFile)).toBe('所选生日均已存在，无需重复导入。');
  expect(events.events).toHaveLength(3);

  // A birthday that was deleted comes back when its file is read again.
  await events.deleteEvent(added?.id ?? '');
  expect(await importFile(gbkFile)).toBe('已导入 1 条，跳过 2 条已存在生日');

  // Two people may have the same name and birthday.
  const twins = utf8('李明,03-01\n李明,03-01\n');
  // The id of a row also counts the equal rows before it: the first 李明 has place 0, the second
  // place 1. So both are added, and both are found again in the next import.
  expect(await importFile(twins)).toBe('已成功导入 2 条生日');
  await importFile(twins);
  // Three birthdays from the first file and the two of the twins.
  expect(events.events).toHaveLength(5);
});

test('a birthday that was ended is in no file, and returns with one that holds it', async () => {
  const bytes = utf8('张三,1990-01-31\n');
  await importFile(bytes);
  const [{ id: seriesId } = { id: '' }] = events.events;
  const date = DateTime.wall(2027, 1, 31);
  const needs = seriesNeedsOf(services);
  // Moving the birthdays from 31 January 2027 on by two days splits the series: the stored one
  // ends, and a second one goes on from 2 February.
  await events.change(edit =>
    editEventSeries(edit, needs, { seriesId, date, scope: 'future' }, event =>
      moveItem(event, { start: date.addDays(2) }),
    ),
  );
  await exportBirthdays(services);
  expect(new TextDecoder().decode(device.userFiles.saved[0]?.bytes)).toBe('张三,1990-02-02,公历\r\n');
  // The row still says 31 January, and its id belongs to the ended part. That part shares its
  // family with the listed later one, so the birthday counts as known.
  expect(await importFile(bytes)).toBe('所选生日均已存在，无需重复导入。');

  await events.change(edit => {
    const later = events.events.find(({ id }) => id !== seriesId);
    if (later) edit.deleteEvent(later.id);
    // With the later part gone and the first cut off from 31 January 2026, no birthday is listed
    // any more, though the first event is still stored.
    deleteFromEventSeries(edit, needs, { seriesId, date: DateTime.wall(2026, 1, 31), scope: 'future' });
  });
  await exportBirthdays(services);
  expect(told()).toBe('暂无生日数据，无需导出。');
  expect(await importFile(bytes)).toBe('已成功导入 1 条生日');
  // The ended event is used again with its end removed. A second event beside it would make this
  // list longer.
  expect(events.events).toMatchObject([{ id: seriesId, recurrence: { until: null } }]);
});

test('files that hold no birthdays, or too many, are refused', async () => {
  expect(await importFile(utf8('姓名,生日'))).toContain('未找到有效生日');
  // One row above the limit, and in the next case one byte above it.
  expect(await importFile(utf8('张三,12-25\n'.repeat(10_001)))).toContain('一次最多导入 10000 条');
  expect(await importFile(new Uint8Array(10 * 1024 * 1024 + 1))).toContain('不超过 10 MB');
  expect(showBirthdayImportPreview).not.toHaveBeenCalled();
});

test('an export names what a file cannot hold, and reads back as the same birthdays', async () => {
  await exportBirthdays(services);
  expect(told()).toBe('暂无生日数据，无需导出。');
  await addBirthday('=张三', 2, 29);
  await addBirthday('李四', 6, 1, true);
  await addBirthday('王伟"小伟"', 7, 1);
  await addBirthday('王,五', 5, 1);
  const ask = vi.spyOn(services.get(presenterKey), 'showConfirmDialog').mockResolvedValue(true);
  await exportBirthdays(services);
  // Only 王,五 cannot be written: the comma would be read as the end of the name.
  expect(ask.mock.calls[0]?.[0].message).toContain('“王,五”含有英文逗号');
  const [file] = device.userFiles.saved;
  expect(file?.name).toBe('Corvel日历生日导出_20261230_090500.csv');
  // The name that begins with an equals sign gets an apostrophe in front, which the reading takes
  // off again. Quotes inside a name stay as they are.
  expect(new TextDecoder().decode(file?.bytes)).toBe(
    '\'=张三,02-29,公历\r\n李四,06-01,农历\r\n王伟"小伟",07-01,公历\r\n',
  );
  expect(await importFile(file?.bytes ?? gbkFile)).toBe('所选生日均已存在，无需重复导入。');
});
