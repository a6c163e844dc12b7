import type { Services } from '../../app_state/services.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { TimeZoneHelper } from '../../calendar_core/time/time_zone_helper.ts';
import type { Device } from '../../platform/device.ts';
import { GuardedStart } from './guarded_start.ts';
import { createManagers } from './managers.ts';

/**
 * Starts everything that works on the user's data, stage by stage. A step that fails costs only itself. Gives the
 * labels of those that did.
 */
export async function _appInit(device: Device, services: Services): Promise<readonly string[]> {
  const start = new GuardedStart(device.clock);
  const { timeZoneHelper, holidays, calendars, events, calendarDeleter, builtInReminders } = createManagers(
    device,
    services,
  );
  for (const store of [calendars, events]) device.windows.beforeHandOver(() => store.finishWrites());

  // What all others build on, one after the other.
  await start.inTurn([
    { label: 'TimeZoneHelper', run: () => startTimeZone(timeZoneHelper) },
    { label: 'CalendarAccountManager', run: () => calendars.load() },
  ]);
  console.info(`初始化完成，当前时区: ${deviceTimeZone().name}`);

  // The stores that do not need one another.
  console.info('[_appInit] 开始并行加载数据管理器...');
  const begun = device.clock.instant;
  await start.sideBySide([
    { label: 'HolidayManager', run: () => holidays.init() },
    { label: 'BuiltInEventReminderManager', run: async () => builtInReminders.load() },
    { label: 'EventManager', run: () => events.init.run() },
  ]);
  console.info(`[_appInit] 并行加载完成，耗时: ${device.clock.instant - begun}ms`);

  // What joins several stores, one after the other.
  await start.inTurn([
    { label: 'CalendarDeleter', run: () => calendarDeleter.cleanupCategories() },
    ...(device.isDemo ? [{ label: 'DemoData', run: () => seedDemo(services) }] : []),
  ]);
  console.info(`[_appInit] 数据加载总耗时: ${device.clock.instant - begun}ms`);

  return start.failed;
}

async function startTimeZone(helper: TimeZoneHelper): Promise<void> {
  await helper.init();
  if (helper.deviceTimeZoneName === '') throw new Error('The zone of the device is not known');
}

/** Fetched only here: an ordinary start does not need the texts of the examples. */
async function seedDemo(services: Services): Promise<void> {
  const { seedDemoData } = await import('../../account_ui/demo/seed_demo_data.ts');
  await seedDemoData(services);
}
