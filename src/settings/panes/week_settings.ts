import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { normaliseWeekendRestTypes, type WeekendRestType } from '../../app_state/settings/weekend_rest.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** Switches 周末显示休. It begins with both days of the weekend, until the user chooses otherwise. */
export function setWeekendRest(settings: AppSettings, isOn: boolean): void {
  settings.change({ weekendRestShowTypes: isOn ? [1, 2] : [] });
}

/**
 * Chooses the days off of a weekend. Big and small weeks count from the week in which they are switched on, or from the
 * one that was chosen before.
 */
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

/**
 * Sets the first day of the user's own week count. A last day that is missing, or comes before it, moves to five months
 * after it.
 */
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
