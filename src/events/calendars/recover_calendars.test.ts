/*
 * Checks recoverLostCalendars against a real account manager on a test device. A calendar is
 * stored, the storage is damaged or left whole, and a fresh manager then loads what remains.
 * Recovery must work in the first case and do nothing in the second.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { CalendarAccountManager } from './calendar_account_manager.ts';
import { CalendarCategory } from './calendar_category.ts';
import { recoverLostCalendars } from './recover_calendars.ts';

/**
 * The first damage case puts a reopened device here, and later calls of `start` pick it up.
 */
let device: TestDevice;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  device = await createTestDevice();
});
afterEach(() => vi.restoreAllMocks());

/**
 * One event belongs to a calendar that the tests add, the other to one that never exists.
 */
const events = [new CalendarEvent({ categoryId: 'travel' }), new CalendarEvent({ categoryId: 'deleted' })];
const store = { events, async whenLoaded() {} };

/**
 * Each call builds a new manager, as a restart of the app would, so it knows only what was stored.
 */
async function start(): Promise<CalendarAccountManager> {
  const calendars = new CalendarAccountManager(device, noEffects);
  await calendars.load();
  return calendars;
}

async function addTravel(): Promise<void> {
  const calendars = await start();
  await calendars.addCategory(
    new CalendarCategory({ id: 'travel', name: '旅行', accountId: 'default_account' }),
  );
}

test.each([
  [
    'the file is gone',
    async () => {
      device = await device.reopen();
      await device.databases.remove('accounts.db');
    },
  ],
  [
    'the row of the account is damaged',
    async () => {
      const database = await device.openFile('accounts.db');
      // '[{' is cut-off JSON, so the calendars of this row cannot be parsed.
      await database.execute("UPDATE accounts SET calendars = '[{' WHERE id = 'default_account'");
      await database.close();
    },
  ],
])('events stay visible and calendars can be changed when %s', async (_, damage) => {
  await addTravel();
  await damage();
  const calendars = await start();
  // Two, because after damage the id 'deleted' cannot be told from a lost one. With more than one
  // the names are numbered in the order of the events, so 'travel' becomes number 1.
  expect(await recoverLostCalendars(calendars, store)).toHaveLength(2);

  const later = await start();
  expect(later.findCalendarCategory('travel')).toMatchObject({ name: '找回的日历 1', isEnabled: true });
  await later.updateCategoriesAndSync(later.allCalendarCategories, one => one.copyWith({ color: 1 }));
  expect(await recoverLostCalendars(later, store)).toEqual([]);
});

test('what a deleted calendar has left stays hidden', async () => {
  await addTravel();
  const calendars = await start();
  // The id 'deleted' is unknown here too, so the empty result comes from the check of
  // `missesCategories`.
  expect(await recoverLostCalendars(calendars, store)).toEqual([]);
  expect(calendars.findCalendarCategory('deleted')).toBeNull();
});
