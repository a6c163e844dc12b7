import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { deviceEventDeleterKey } from '../../calendar_ui/check/delete_on_device.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { calendarActionsKey } from '../../events/calendars/calendar_actions.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { addAccounts } from '../sync/add_accounts.ts';
import { RefreshSchedule } from '../sync/refresh_schedule.ts';
import { systemAccount } from './system_account.ts';

/** In milliseconds. They are short, since nobody outside this machine is asked. */
const rhythm = { interval: 300_000, longAbsence: 12_000, pause: 10_000 };

/** Offers 系统日历 as soon as the desktop has said that it keeps calendars. Nothing waits for that. */
export function startDeviceCalendars(services: Services): void {
  const { deviceCalendars, clock } = services.get(deviceKey);
  let schedule: RefreshSchedule | null = null;

  async function start(): Promise<void> {
    if (!(await deviceCalendars.areThere())) return;
    const open = async () => (await import('./open_device.ts')).openDevice(services);
    addAccounts(services, 'system', open);
    services.get(calendarActionsKey).importSystemCalendar = async onLinked =>
      (await import('./import_system_calendar.ts')).importSystemCalendar(services, onLinked);
    services.provide(deviceEventDeleterKey, {
      deleteEventInstance: async day => (await open()).sender.deleteEventInstance(day),
    });
    schedule = new RefreshSchedule(() => refresh(services), clock, rhythm);
    schedule.start();
    followLinkedAccounts(services, schedule);
  }

  services.get(appMomentsKey).join('DeviceCalendars', {
    started: () => void start().catch(error => console.error('[startDeviceCalendars]', error)),
    back: away => schedule?.back(away),
  });
}

async function refresh(services: Services): Promise<void> {
  const account = services.get(calendarAccountManagerKey).findAccount(systemAccount.id);
  if (account) await services.get(accountSyncKey).syncAccountOnce(account);
}

/**
 * Fetches the calendars of the device anew when accounts come or go: what the user links here leaves them at once, and
 * comes back with the end of that account.
 */
function followLinkedAccounts(services: Services, schedule: RefreshSchedule): void {
  const calendars = services.get(calendarAccountManagerKey);
  const findLinked = () => {
    const others = calendars.accounts.filter(({ type }) => type !== 'local' && type !== 'system');
    return others.flatMap(({ id, calendars }) => calendars.map(calendar => `${id} ${calendar.id}`)).join();
  };
  let linked = findLinked();
  calendars.revision.listen(() => {
    const before = linked;
    linked = findLinked();
    if (linked !== before) schedule.goOn();
  });
}
