import { appNotice } from '../../src/platform/pushed_reminder.ts';
import type { Session } from '../accounts/sessions.ts';
import { day } from '../service_clock.ts';
import type { Sql } from '../storage/sql.ts';
import { deviceOf } from './devices_in_use.ts';
import { states, storeReminders } from './reminder_list.ts';
import type { ReminderContent } from './reported_reminder.ts';

/** Devices report their reminders a year ahead. This comes shortly before the last of them. */
const beforeTheEnd = 350 * day;

const content: ReminderContent = {
  title: '提醒快要停了',
  place: '已经很久没有打开Corvel日历。打开一次，以后的提醒才会继续',
  start: null,
  isAllDay: false,
  length: null,
  zone: '',
};

/**
 * Plans a last reminder, and puts it off each time that the app is opened. Whoever only reads the notices hears by it
 * that these are about to end.
 */
export async function remindOfApp(sql: Sql, session: Session, now: number): Promise<void> {
  const { userId } = session;
  await sql.run('DELETE FROM reminders WHERE user_id = ? AND client_id = ?', userId, appNotice);
  const reminder = {
    device: deviceOf(session),
    client_id: appNotice,
    trigger_time: now + beforeTheEnd,
    ...{ kind: 0, source: null, seen: 0, done: states.waiting },
    content: JSON.stringify(content),
  };
  await storeReminders(sql, userId, [reminder]);
}
