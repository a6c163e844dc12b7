import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { nearDateText } from '../../calendar_core/days/date_texts.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { calendarAccountManagerKey } from '../calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { editEventSeries } from '../series/edit_event_series.ts';
import { occurrenceStartOf } from '../series/occurrence_ref.ts';
import { hasNewRepeat } from '../series/schedule_changes.ts';
import { daysOfSeries } from '../series/series_days.ts';
import type { SeriesScope } from '../series/series_item.ts';
import { unheldRepeat } from '../series/unheld_repeat.ts';
import { eventManagerKey } from '../store/event_manager.ts';
import { accountTypeOf, isReadOnlyCategory } from './calendar_rights.ts';
import { hasEdits, withEdits } from './edited_fields.ts';
import { endsBeforeStart, ruleFromStart } from './item_dates.ts';
import { isMoveAway, moveAway } from './move_away.ts';
import { withOwnZone } from './own_zone.ts';
import { tellPlainWorkdays, withPlainWorkdays } from './plain_workdays.ts';
import { seriesNeedsOf } from './series_needs.ts';
import { chooseSeriesScope } from './series_scope.ts';
import { changeAllDays, onlyTexts, singleDaysOf } from './single_day_series.ts';
import { firstShownStart, newPlaceOf, tellWhereHidden, tellWhereMoved } from './tell_where_hidden.ts';

/**
 * How a save has ended. Refused: the user has been told why, or has turned away. Gone: what was edited, or its day of a
 * series, is not stored any more. Where something cannot be written, the save fails instead, and nothing is stored.
 */
export type SaveOutcome = 'saved' | 'refused' | 'gone';

export async function saveNewEvent(services: Services, event: CalendarEvent): Promise<SaveOutcome> {
  if (!(await isSound(services, event))) return 'refused';
  await addNewEvent(services, event);
  const start = event.start && firstShownStart(services, event, event.start);
  tellWhereHidden(services, newPlaceOf(event, undefined, start && event.deviceStart(start)));
  tellPlainWorkdays(services, event);
  return 'saved';
}

/** Adds an event that needs no check, or is one of many. Fails when it cannot be stored. */
export async function addNewEvent(services: Services, event: CalendarEvent): Promise<void> {
  const recurrence = ruleFromStart(event, services.get(statutoryDayTableKey));
  const calendars = services.get(calendarAccountManagerKey);
  const zoned = withOwnZone(calendars, event).copyWith({ recurrence });
  await services.get(eventManagerKey).addEvent(withPlainWorkdays(calendars, zoned));
}

/**
 * Saves what was changed in a form. Asks which days of a series are meant, unless nothing was changed. `opened` and
 * `edited` are the event, or one of its days, as the form had it.
 */
export async function saveEditedEvent(
  services: Services,
  opened: CalendarEvent,
  edited: CalendarEvent,
): Promise<SaveOutcome> {
  const events = services.get(eventManagerKey);
  const { series, occurrenceDate: date } = occurrenceStartOf(opened, id => events.getEvent(id));
  if (!series) return 'gone';
  if (!hasEdits(opened, edited)) return 'saved';
  if (!(await isSound(services, edited, series.categoryId))) return 'refused';
  const change = (event: CalendarEvent) => withEdits(event, opened, edited);
  if (date && isMoveAway(services, series.categoryId, edited.categoryId)) {
    const isMoved = await moveAway(services, series, date, change);
    return isMoved ? 'saved' : 'refused';
  }
  const outcome = await changeEvent(services, opened, change, { hasNewRepeat: hasNewRepeat(opened, edited) });
  if (outcome === 'saved') tellPlainWorkdays(services, edited);
  return outcome;
}

/**
 * Changes an event, after asking which days of a series are meant. `shown` is the event or one of its days; `change`
 * gets it as it is stored by then.
 */
export async function changeEvent(
  services: Services,
  shown: CalendarEvent,
  change: (event: CalendarEvent) => CalendarEvent,
  question?: Parameters<typeof chooseSeriesScope>[2],
): Promise<SaveOutcome> {
  const events = services.get(eventManagerKey);
  const { seriesId, occurrenceDate: date, series } = occurrenceStartOf(shown, id => events.getEvent(id));
  if (!series || !date) return 'gone';

  const texts = singleDaysOf(services, series).length > 0 ? onlyTexts(series, change(series)) : null;
  const isAsked = (series.recurrence !== null || texts !== null) && !events.detached;
  const asked = { ...question, series, canCut: texts === null };
  const scope = isAsked ? await chooseSeriesScope(services, '日程', asked) : 'all';
  if (!scope) return 'refused';
  if (texts && scope === 'all') {
    await changeAllDays(services, singleDaysOf(services, series), texts);
    return 'saved';
  }
  let edited = shown;
  let leftBehind: readonly DateTime[] = [];
  const stored = await changeEventDay(
    services,
    { seriesId, date, scope },
    event => {
      edited = change(event);
      return edited;
    },
    days => {
      leftBehind = days;
    },
  );
  if (!stored) return 'gone';
  tellWhereMoved(services, { shown, edited, stored });
  tellLeftBehind(services, leftBehind);
  return 'saved';
}

interface ChangedDay {
  readonly seriesId: string;
  readonly date: DateTime;
  readonly scope: SeriesScope;
}

/** Changes days of an event. Gives what the day has become: it may be an event of its own now. Null when it is gone. */
export function changeEventDay(
  services: Services,
  day: ChangedDay,
  change: (event: CalendarEvent) => CalendarEvent,
  onLeftBehind?: (days: readonly DateTime[]) => void,
): Promise<CalendarEvent | null> {
  const needs = { ...seriesNeedsOf(services), onLeftBehind };
  const { seriesId, date } = day;
  return needs.events.change(edit => {
    const stored = edit.getEvent(seriesId);
    if (stored?.recurrence && daysOfSeries(needs.expander, stored, date, date).length === 0) return null;
    const isThere = editEventSeries(edit, needs, day, event =>
      withPlainWorkdays(needs.calendars, withOwnZone(needs.calendars, change(event), event)),
    );
    const added = edit.changes.find(({ before }) => before === null)?.after;
    return isThere ? (added ?? edit.getEvent(seriesId)) : null;
  });
}

function tellLeftBehind(services: Services, days: readonly DateTime[]): void {
  const { today } = services.get(deviceKey).clock;
  const names = days.slice(0, 2).map(day => nearDateText(day, today));
  const text = names.join('、') + (days.length > 2 ? `等 ${days.length} 天` : '');
  if (text) services.get(toastCenterKey).showToast(`${text} 单独改过，未变`, { milliseconds: 4_000 });
}

/** Whether an event can be stored as it is. If not, the user hears why. */
async function isSound(
  services: Services,
  event: CalendarEvent,
  formerCategoryId = event.categoryId,
): Promise<boolean> {
  const toasts = services.get(toastCenterKey);
  if (event.title === '') {
    toasts.showOverlayToast('请输入日程标题');
    return false;
  }
  const calendars = services.get(calendarAccountManagerKey);
  const isReadOnly = [formerCategoryId, event.categoryId].some(id => isReadOnlyCategory(calendars, id));
  if (isReadOnly && !services.get(eventManagerKey).detached) {
    toasts.showOverlayToast('只读日历不支持编辑');
    return false;
  }
  const accountType = accountTypeOf(calendars, event.categoryId);
  // A move to another account has reasons of its own to refuse.
  const isSaved = accountType !== 'local' && !isMoveAway(services, formerCategoryId, event.categoryId);
  const refusal = isSaved ? unheldRepeat(event, accountType) : null;
  if (refusal) {
    toasts.showOverlayToast(refusal);
    return false;
  }
  if (endsBeforeStart(event)) {
    const text = '结束时间不能早于开始时间，请检查时区和时间设置。';
    await services.get(presenterKey).showNoticeDialog('时间错误', text);
    return false;
  }
  return true;
}
