import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { normaliseWeekendRestTypes, type WeekendRestType } from '../../app_state/settings/weekend_rest.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** 周末显示休: both days, until the user chooses otherwise. */
export function setWeekendRest(settings: AppSettings, isOn: boolean): void {
  settings.change({ weekendRestShowTypes: isOn ? [1, 2] : [] });
}

/** Big and small weeks count from the week in which they are switched on, or from the one that was chosen before. */
export function setWeekendRestType(
  settings: AppSettings,
  type: WeekendRestType,
  isOn: boolean,
  today: DateTime,
): void {
  const { weekendRestShowTypes: types, weekendRestBigSmallWeekStartDate: start } = settings;
  if (type === 3) {
    settings.change({
      weekendRestShowTypes: isOn ? [3] : [1, 2],
      ...(isOn && { weekendRestBigSmallWeekStartDate: start ?? today }),
    });
  } else {
    const others = types.filter(other => other !== type);
    settings.change({ weekendRestShowTypes: normaliseWeekendRestTypes(isOn ? [...others, type] : others) });
  }
}

/** Weeks are counted between two days. One that is missing, or on the wrong side, comes five months from the other. */
export function setWeekCountStart(settings: AppSettings, start: DateTime): void {
  const { customWeekEndDate: end } = settings;
  const isAfter = end !== null && end.epochDay >= start.epochDay;
  settings.change({
    customWeekStartDate: start,
    customWeekEndDate: isAfter ? end : start.with({ month: start.month + 5 }),
  });
}

export function setWeekCountEnd(settings: AppSettings, end: DateTime): void {
  const { customWeekStartDate: start } = settings;
  const isBefore = start !== null && start.epochDay <= end.epochDay;
  settings.change({
    customWeekStartDate: isBefore ? start : end.with({ month: end.month - 5 }),
    customWeekEndDate: end,
  });
}

export function clearWeekCount(settings: AppSettings): void {
  settings.change({ customWeekStartDate: null, customWeekEndDate: null });
}
