import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { deleteFromEventSeries, editEventSeries } from '../../events/series/edit_event_series.ts';
import { AnniversaryMilestones, milestoneDays } from '../../events/special_days/anniversary_milestones.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { newSpecialDay } from '../form/special_day_event.ts';
import { SpecialDayFormState } from '../form/special_day_form.ts';
import { SpecialDayState } from './detail/special_day_page.ts';
import { specialDaysOf } from './find_special_days.ts';
import { SpecialDaysPageState } from './list/special_days_page.ts';

const evening = DateTime.wall(2027, 1, 30, 23, 50);
let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: evening });
  services = await startServices(device);
  await addBirthday('lin', 31);
  await addBirthday('wang', 12);
});
afterEach(() => device.dispose());

const events = () => services.get(eventManagerKey);
const toast = () => services.get(toastCenterKey).overlayToast.value?.text;

async function addBirthday(id: string, day: number): Promise<void> {
  const date = { year: 1990, month: 1, day, isLunar: false, isLeapMonth: false };
  const event = newSpecialDay('birthday', { name: id, date }, evening);
  if (event) await events().addEvent(event.copyWith({ id }));
  device.clock.advance(50);
}

function open(id: string) {
  const onClose = vi.fn();
  const day = new SpecialDayState({ services, id, onClose });
  day.attach(() => {});
  return { day, onClose };
}

async function openList(): Promise<SpecialDaysPageState> {
  const page = new SpecialDaysPageState({ services, kind: 'birthday' });
  page.attach(() => {});
  expect(page.lists).toBeNull();
  await vi.waitFor(() => expect(page.lists).not.toBeNull());
  return page;
}

const daysLeft = (page: SpecialDaysPageState) =>
  page.lists?.birthday.map(({ item, daysLeft }) => `${item.id} ${daysLeft}`);

test('right after midnight list and detail know the new day', async () => {
  const page = await openList();
  const { day } = open('lin');
  expect(daysLeft(page)).toEqual(['lin 1', 'wang 347']);
  expect(day.detail?.title).toBe('距 lin 37 岁生日');
  device.clock.advance(10 * 60_000);
  expect(daysLeft(page)).toEqual(['lin 0', 'wang 346']);
  expect(day.detail?.title).toBe('lin 37 岁生日快乐！');
});

test('what is deleted elsewhere closes with a word, and the list opens the next one', async () => {
  const page = await openList();
  const { day, onClose } = open('lin');
  onClose.mockImplementation(() => page.closeOpen());
  expect(page.openId).toBe('lin');
  const { id: seriesId, start } = events().getEvent('lin') ?? {};
  if (!seriesId || !start) throw new Error('Not stored');
  const date = start.with({ year: 2027 });
  await events().change(edit =>
    deleteFromEventSeries(edit, seriesNeedsOf(services), { seriesId, date, scope: 'single' }),
  );
  device.clock.advance(50);
  expect(day.detail?.hero).toBe(366);
  await events().deleteEvent('lin');
  device.clock.advance(50);
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce());
  expect(toast()).toBe('这个生日已被删除');
  expect(page.openId).toBe('wang');
});

test('the user deletes a birthday with all its days', async () => {
  const { day, onClose } = open('lin');
  const ask = vi.spyOn(services.get(presenterKey), 'showDeleteConfirmDialog').mockResolvedValue(false);
  await day.remove();
  expect(onClose).not.toHaveBeenCalled();
  ask.mockResolvedValue(true);
  await day.remove();
  expect(ask).toHaveBeenLastCalledWith('确定删除「lin」的生日记录？', '删除生日');
  expect(onClose).toHaveBeenCalledOnce();
  expect([events().getEvent('lin'), toast()]).toEqual([null, '已删除']);
});

test('what was changed from a later day on is deleted with the rest', async () => {
  const recurrence = new RecurrenceRule({ frequency: 'weekly' });
  const report = newSpecialDay('countdown', { name: 'report', date: toPickedDate(evening) }, evening);
  if (report) await events().addEvent(report.copyWith({ id: 'report', recurrence }));
  const changed = { lin: DateTime.wall(2029, 1, 31), report: evening.date.addDays(7) };
  for (const [seriesId, date] of Object.entries(changed)) {
    await events().change(edit =>
      editEventSeries(edit, seriesNeedsOf(services), { seriesId, date, scope: 'future' }, event =>
        event.copyWith({ description: 'new' }),
      ),
    );
  }
  device.clock.advance(14 * 86_400_000);
  const listed = () => [...specialDaysOf(services, 'birthday'), ...specialDaysOf(services, 'countdown')];
  const titles = () => listed().map(({ item }) => item.title);
  expect(titles()).toEqual(['wang', 'lin', 'report']);
  vi.spyOn(services.get(presenterKey), 'showDeleteConfirmDialog').mockResolvedValue(true);
  for (const { item } of listed().slice(1)) await open(item.id).day.remove();
  expect(titles()).toEqual(['wang']);
});

test('who only notes something for the next birthday still sees it coming', async () => {
  const date = DateTime.wall(2027, 1, 31);
  await events().change(edit =>
    editEventSeries(edit, seriesNeedsOf(services), { seriesId: 'lin', date, scope: 'single' }, event =>
      event.copyWith({ description: '蛋糕' }),
    ),
  );
  expect(specialDaysOf(services, 'birthday').map(({ item, daysLeft }) => [item.id, daysLeft])).toEqual([
    ['lin', 1],
    ['wang', 347],
  ]);
  expect(open('lin').day.detail?.title).toBe('距 lin 37 岁生日');
});

test('an anniversary that was changed from a later day on has all its milestones', async () => {
  const milestones = new AnniversaryMilestones({
    enabled: true,
    nodes: [milestoneDays(100, '百日'), milestoneDays(1000, '千日')],
  });
  const start = toPickedDate(evening.addDays(-400));
  const love = newSpecialDay('anniversary', { name: '相识', date: start, milestones }, evening);
  if (love) await events().addEvent(love.copyWith({ id: 'love' }));
  const day = { seriesId: 'love', date: evening.addDays(-400 + 365).date, scope: 'future' } as const;
  await events().change(edit =>
    editEventSeries(edit, seriesNeedsOf(services), day, event => event.copyWith({ description: 'new' })),
  );
  const [listed] = specialDaysOf(services, 'anniversary');
  const rows = open(listed?.item.id ?? '').day.detail?.milestones;
  expect(rows?.map(({ label }) => label)).toEqual(['千日（满1000天）', '百日（满100天）']);
});

test('what was changed from a later day on keeps its name and star when that day has come', async () => {
  await events().change(edit =>
    editEventSeries(
      edit,
      seriesNeedsOf(services),
      { seriesId: 'lin', date: DateTime.wall(2028, 1, 31), scope: 'future' },
      event => event.copyWith({ description: 'new' }),
    ),
  );
  const form = new SpecialDayFormState(services, { kind: 'birthday', id: 'lin' });
  form.setName('小林');
  await form.save();
  await open('lin').day.toggleStar();
  device.clock.advance(2 * 86_400_000);
  const [first] = specialDaysOf(services, 'birthday');
  expect(first).toMatchObject({ item: { title: '小林', star: true }, label: '38 岁' });
  expect(first?.item.id).not.toBe('lin');
});

test('an id that nothing has says so', async () => {
  const { day, onClose } = open('nobody');
  await vi.waitFor(() => expect(day.isMissing).toBe(true));
  expect(onClose).not.toHaveBeenCalled();
});
