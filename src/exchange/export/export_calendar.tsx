/*
 * Leads the user from a calendar to a saved file: the store must be fully loaded, then the dialog
 * gives format and days, then the text is made behind a loading overlay and handed to the device.
 * `fileOf` does the conversion for both formats and also reports how many entries came out, which
 * decides whether anything is saved. Each outcome is told by a toast, except when the user leaves
 * the dialog or the save answers false.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { safeFileName } from '../../base/text/file_name.ts';
import { compactDateKey } from '../../calendar_core/days/calendar_dates.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { loadedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { encodeEventsCsv } from '../csv/event_csv.ts';
import { eventsForCsv } from '../csv/events_for_csv.ts';
import { IcsWriter } from '../ics/write/ics_writer.ts';
import { withPlainRepeats } from '../ics/write/plain_repeats.ts';
import { defaultExportRange } from './export_range.ts';
import type { ExportRequest } from './export_range_dialog.ts';
import { showExportRangeDialog } from './export_range_dialog.tsx';
import { collectCalendarExportEvents } from './exported_events.ts';

/**
 * The keys are also the endings of the file names.
 */
const types = { ics: 'text/calendar', csv: 'text/csv' };

/** Asks which days of a calendar are wanted, and saves their events as a file. */
export async function exportCalendar(services: Services, { id, name }: CalendarCategory): Promise<void> {
  const store = services.get(eventManagerKey);
  const toasts = services.get(toastCenterKey);
  // With a store that is only partly read, the file would lack events without anyone noticing.
  if (!(await loadedOrTold(services, store, '日程还没有全部读取，请稍后重试。'))) return;
  const { clock, userFiles } = services.get(deviceKey);
  const request = await showExportRangeDialog(
    services,
    name,
    defaultExportRange(store.eventsOfCategory(id), clock.today),
  );
  if (!request) return;
  const { format } = request;
  try {
    // The events are fetched again after the dialog, so that changes made while it was open get
    // into the file.
    const { count, text } = await services
      .get(loadingOverlayKey)
      .showWhile('正在导出...', () => fileOf(services, store.eventsOfCategory(id), request, name));
    if (count === 0) {
      toasts.showToast('该日历在所选时间范围内暂无日程。');
      return;
    }
    // Only the format and the number go along, no title and no calendar name.
    services.get(usageEventsKey).record('export_event', { format, count: String(count) });
    // A calendar named a/b:c, saved as a table on 2027-03-31, becomes cvcal_a_b_c_20270331.csv.
    const fileName = `cvcal_${safeFileName(name)}_${compactDateKey(clock.today)}.${format}`;
    if (await userFiles.save(fileName, new TextEncoder().encode(text), types[format])) {
      toasts.showSuccessToast('已保存');
    }
  } catch (error) {
    // Errors from making the text end up here as well as those from saving it.
    toasts.showErrorToast(`保存失败：${error instanceof Error ? error.message : error}`);
  }
}

interface ExportedFile {
  /**
   * Counted apart from the text, which has headings even when no event is in it. A series that was
   * cut into parts counts once for each part that is written.
   */
  readonly count: number;
  readonly text: string;
}

async function fileOf(
  services: Services,
  stored: readonly CalendarEvent[],
  { format, start, end }: ExportRequest,
  name: string,
): Promise<ExportedFile> {
  const days = { first: start.epochDay, last: end.epochDay };
  const expander = services.get(recurrenceExpanderKey);
  if (format === 'ics') {
    // Repeats are rewritten before the choice of days, so that the choice is made among the
    // entries the file will really have.
    const events = collectCalendarExportEvents(withPlainRepeats(stored, days, expander), days, expander);
    const writer = new IcsWriter(services.get(deviceKey).clock);
    return { count: events.length, text: writer.writeCalendarOfEvents(events, { name }) };
  }
  const context = { expander, statutoryDays: services.get(statutoryDayTableKey) };
  const rows: CalendarEvent[] = [];
  // All turns add to the same list, so it may be read only after the wait.
  await inTurns(stored, event => rows.push(...eventsForCsv(event, days, context)), 10);
  // `eventsForCsv` can return every part of a series, also those that lie outside the chosen days;
  // they are sorted out here.
  const events = collectCalendarExportEvents(rows, days, expander);
  // Spreadsheets know UTF-8 by the mark in front.
  return { count: events.length, text: `\ufeff${encodeEventsCsv(events)}` };
}
