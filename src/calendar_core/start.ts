/*
 * Builds the calendar services and registers each under its key, so that other code can fetch them
 * from the shared container. The device, change effects and app settings are fetched from that
 * container while this runs, so they have to be provided before. Detecting the time zone is
 * asynchronous and is handed back as a task instead of being awaited here.
 */
import { appMomentsKey } from '../app_state/app_moments.ts';
import { dataNoticesKey } from '../app_state/data_notices.ts';
import { deviceKey } from '../app_state/device_services.ts';
import { changeEffectsKey } from '../app_state/effects.ts';
import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { appSettingsKey } from '../app_state/settings/app_settings.ts';
import { StatutoryDayTable, statutoryDayTableKey } from './days/statutory_day_table.ts';
import { DayLabels, dayLabelsKey } from './festivals/day_labels.ts';
import { HolidayManager, holidayManagerKey } from './festivals/holiday_manager.ts';
import { RecurrenceExpander, recurrenceExpanderKey } from './recurrence/recurrence_expander.ts';
import { TimeZoneHelper, timeZoneHelperKey } from './time/time_zone_helper.ts';

export function startCalendarCore(services: Services): FolderStart {
  const { databases, timeZone, clock } = services.get(deviceKey);
  const timeZoneHelper = new TimeZoneHelper(timeZone, clock);
  // One table goes to both the day labels and the recurrence expander, so both work from the same
  // statutory days.
  const statutoryDays = new StatutoryDayTable();
  const holidays = new HolidayManager(databases, services.get(changeEffectsKey));
  services
    .provide(timeZoneHelperKey, timeZoneHelper)
    .provide(statutoryDayTableKey, statutoryDays)
    .provide(holidayManagerKey, holidays)
    .provide(dayLabelsKey, new DayLabels(services.get(appSettingsKey), statutoryDays, holidays))
    .provide(recurrenceExpanderKey, new RecurrenceExpander(statutoryDays));
  // So somebody who has travelled sees the time of the new place at the first look.
  services.get(appMomentsKey).join('TimeZoneHelper', { back: () => timeZoneHelper.init() });
  // The zone name is checked only after init has finished. An empty name means that no zone was
  // recognised, and the user is then told that times may be off.
  const startTimeZone = async () => {
    await timeZoneHelper.init();
    if (timeZoneHelper.deviceTimeZoneName !== '') return;
    services
      .get(dataNoticesKey)
      .tell('timeZone', '没有认出这台设备的时区，时间可能不准，请检查系统的时区设置');
  };
  return { first: [{ label: 'TimeZoneHelper', run: startTimeZone }], stores: [holidays] };
}
