import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { StatutoryDayTable, statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { DayLabels, dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { HolidayManager, holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import {
  RecurrenceExpander,
  recurrenceExpanderKey,
} from '../../calendar_core/recurrence/recurrence_expander.ts';
import { TimeZoneHelper, timeZoneHelperKey } from '../../calendar_core/time/time_zone_helper.ts';
import type { Device } from '../../platform/device.ts';
import { GuardedStart } from './guarded_start.ts';

/**
 * Starts everything that works on the user's data, stage by stage. A step that fails costs only itself. Gives the
 * labels of those that did.
 */
export async function _appInit(device: Device, services: Services): Promise<readonly string[]> {
  const start = new GuardedStart(device.clock);

  // Created first of all: a screen must find its manager also when that could not start.
  const timeZoneHelper = new TimeZoneHelper(device.timeZone, device.clock);
  const statutoryDays = new StatutoryDayTable();
  const holidays = new HolidayManager(device.databases);
  services
    .provide(timeZoneHelperKey, timeZoneHelper)
    .provide(statutoryDayTableKey, statutoryDays)
    .provide(holidayManagerKey, holidays)
    .provide(recurrenceExpanderKey, new RecurrenceExpander(statutoryDays))
    .provide(dayLabelsKey, new DayLabels(services.get(appSettingsKey), statutoryDays, holidays));

  // What all others build on, one after the other.
  await start.inTurn([{ label: 'TimeZoneHelper', run: () => startTimeZone(timeZoneHelper) }]);
  console.info(`初始化完成，当前时区: ${deviceTimeZone().name}`);

  // The stores that do not need one another.
  console.info('[_appInit] 开始并行加载数据管理器...');
  const begun = device.clock.instant;
  await start.sideBySide([{ label: 'HolidayManager', run: () => holidays.init() }]);
  console.info(`[_appInit] 并行加载完成，耗时: ${device.clock.instant - begun}ms`);

  // What joins several stores, one after the other.
  await start.inTurn([]);
  console.info(`[_appInit] 数据加载总耗时: ${device.clock.instant - begun}ms`);

  return start.failed;
}

async function startTimeZone(helper: TimeZoneHelper): Promise<void> {
  await helper.init();
  if (helper.deviceTimeZoneName === '') throw new Error('The zone of the device is not known');
}
