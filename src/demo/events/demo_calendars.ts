/*
 * Names the calendars into which the demo events go and adds the missing ones to the default
 * account. The ids are shared with the code that makes events, so an event and its calendar meet
 * by id alone. Adding can be repeated, since calendars already there are left out.
 */
import type { Services } from '../../app_state/services.ts';
import { defaultAccountId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';

/** The calendars that hold the examples: some that everybody has, and those of the demo. */
export const demoCalendarIds = {
  work: 'default_category_work',
  family: 'default_category_family',
  personal: 'default_category_personal',
  study: 'demo_category_study',
  health: 'demo_category_health',
  finance: 'demo_category_finance',
  interest: 'demo_category_interest',
  travel: 'demo_category_travel',
};

/**
 * Only the calendars with ids of the demo are created here. Work, family and personal are merely
 * referred to.
 */
const demoCalendars = [
  { id: demoCalendarIds.study, name: '学习', color: 0xff5c6bc0 },
  { id: demoCalendarIds.health, name: '健康', color: 0xff26a69a },
  { id: demoCalendarIds.finance, name: '财务', color: 0xff00897b },
  { id: demoCalendarIds.interest, name: '兴趣', color: 0xffef6c00 },
  { id: demoCalendarIds.travel, name: '出行', color: 0xff7e57c2 },
];

/** Adds the calendars of the demo. Those that are there already stay as they are. */
export async function seedDemoCalendarCategories(services: Services, { now }: DemoSeedClock): Promise<void> {
  await services.get(calendarAccountManagerKey).updateAccount(defaultAccountId, account => {
    // The comparison is by id, so a calendar that was renamed or recoloured is not added a second
    // time.
    const added = demoCalendars
      .filter(({ id }) => account.calendars.every(calendar => calendar.id !== id))
      .map(
        values => new CalendarCategory({ ...values, accountId: account.id, createdAt: now, updatedAt: now }),
      );
    // New calendars go behind the present ones, whose order stays.
    return account.copyWith({ calendars: [...account.calendars, ...added] });
  });
}
