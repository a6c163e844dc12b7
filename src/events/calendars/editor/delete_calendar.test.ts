/*
 * Drives the deletion of a calendar through real services on a test device, from the question to
 * the stored events. Each test starts the deletion without awaiting it, answers the dialog that
 * opens, and only then awaits the result; awaiting it first would hang, as the deletion itself
 * waits for the answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { startServices } from '../../../app/start/fixtures/start_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { CalendarEvent } from '../../model/calendar_event.ts';
import { eventManagerKey } from '../../store/event_manager.ts';
import { CalendarAccount } from '../calendar_account.ts';
import { calendarAccountManagerKey } from '../calendar_account_manager.ts';
import { CalendarCategory } from '../calendar_category.ts';
import { deleteCalendar } from './delete_calendar.ts';

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

/**
 * Shared by the calendars of both accounts and by the events, so one event can be shown by two
 * accounts.
 */
const categoryId = 'team';

async function addAccount(id: string): Promise<CalendarCategory> {
  const category = new CalendarCategory({ id: categoryId, name: '团队', accountId: id });
  const account = new CalendarAccount({ id, type: 'caldav', displayName: id, calendars: [category] });
  await services.get(calendarAccountManagerKey).addAccount(account);
  return category;
}

const openLayer = () => services.get(presenterKey).layers.find(({ open }) => open);

/** Answers the question that the user is asked, and gives its text. */
async function answerQuestion(isConfirmed: boolean): Promise<string> {
  // The question opens only after the lost events have been counted, so the layer has to be waited
  // for.
  const { content } = await vi.waitUntil(openLayer);
  if (content.kind !== 'confirm') throw new Error(content.kind);
  content.answer(isConfirmed);
  return content.question.message;
}

test('the user hears how many events go, also while others are being added', async () => {
  const events = services.get(eventManagerKey);
  const category = await addAccount('nas');
  // Not awaited here, so that the deletion begins while the two events are still being added.
  const adding = events.addEventList([1, 2].map(() => new CalendarEvent({ title: '会议', categoryId })));
  const deletion = deleteCalendar(services, category);
  // The 2 in the text shows that the count includes the events whose adding was under way.
  expect(await answerQuestion(true)).toBe(
    '确认删除「团队」吗？\n\n这会同时删除该分类下的全部 2 条日程，且不可撤销。',
  );
  await adding;
  expect([await deletion, events.eventsOfCategory(categoryId).length]).toEqual([true, 0]);
});

test('events that another account still shows stay', async () => {
  const events = services.get(eventManagerKey);
  // Both accounts are added, but only the calendar of the first is kept for deletion.
  const [category] = [await addAccount('nas'), await addAccount('office')];
  await events.addEvent(new CalendarEvent({ title: '会议', categoryId }));
  const turnedAway = deleteCalendar(services, category);
  expect(await answerQuestion(false)).toContain('会保留');
  // A refusal ends in false before anything is deleted, so the same calendar can be asked about
  // again.
  expect(await turnedAway).toBe(false);
  const deletion = deleteCalendar(services, category);
  await answerQuestion(true);
  // The calendar is gone from 'nas', yet its event stays because 'office' has the same calendar
  // id.
  expect([await deletion, events.eventsOfCategory(categoryId).length]).toEqual([true, 1]);
});

test('a calendar that must be there is not asked about', async () => {
  const category = services.get(calendarAccountManagerKey).findCalendarCategory('default_category_none');
  // If the calendar were not found, the expression would give null and fail, so this also proves
  // that it exists.
  expect(category && (await deleteCalendar(services, category))).toBe(false);
  expect(openLayer()).toBeUndefined();
});
