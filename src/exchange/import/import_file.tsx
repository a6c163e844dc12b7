/*
 * Brings a calendar file from the picker, or one already at hand, to the import preview. A queue
 * lets one file through at a time: its turn asks makeRoom, parses the bytes as CSV or ICS under a
 * loading overlay, then shows the sheet. An empty result ends in a toast, and errors of parsing or
 * showing become error toasts, so callers see no rejection from these steps. Where the import
 * began picks the wording.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { reportFeatureAction, usageEventsKey } from '../../app_state/usage_events.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { CsvImportError } from '../../base/csv/csv_import_error.ts';
import { decodeCsvBytes } from '../../base/csv/decode_csv.ts';
import { unescapeIcsText } from '../../calendar_core/ics/values.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { PickedFile } from '../../platform/files.ts';
import { loadingOverlayKey } from '../../ui_common/feedback/loading_overlay.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { CsvImportException, parseEventsCsv } from '../csv/event_csv.ts';
import { decodeIcsBytes } from '../ics/read/decode_ics.ts';
import { IcsParseException } from '../ics/read/read_ics.ts';
import { parseIcsBytesInBackground } from '../ics/read/read_in_background.ts';
import { showCategoryPickerSheet } from './show_import_preview.tsx';

/**
 * There is no `reading` here, so each place that spreads these adds its own. noCalendar ends in a
 * colon because the parser's message is appended directly.
 */
const usualTexts = {
  gone: '所选文件不存在，请重新选择。',
  noEvents: '未从文件中找到有效的日程。',
  noCalendar: '日程解析失败：',
  failed: '导入失败，发生未知错误。',
};

/** What the user reads during an import, by where it was begun. */
const texts = {
  sidebar: { ...usualTexts, reading: '正在导入日程...' },
  calendarMenu: { ...usualTexts, reading: '正在解析...' },
  openedFile: { ...usualTexts, reading: '正在解析ICS...' },
  settings: {
    gone: '文件不存在',
    reading: '解析文件中...',
    noEvents: '未解析到有效日程',
    noCalendar: '解析失败: ',
    failed: '导入失败',
  },
};

interface ImportInput {
  readonly from: keyof typeof texts;
  /** The calendar that is chosen at first. */
  readonly categoryId?: string | undefined;
  /** Asked before anything opens. False: the user wants to stay where they are. */
  readonly makeRoom?: (() => Promise<boolean>) | undefined;
  /** Called when the preview is open. */
  readonly onShown?: (() => void) | undefined;
}

/** A file that is opened while another one is looked at waits until that is closed. */
const imports = new SerialQueue();

/** Asks for a calendar file and shows its events, to be imported. Resolves when all of that is over. */
export async function pickAndImportFile(services: Services, input: ImportInput): Promise<void> {
  const { userFiles } = services.get(deviceKey);
  // The catch gives an empty list, so after a failed pick `file` is undefined and the import ends
  // without a second message.
  const [file] = await userFiles.pick({ accept: ['.ics', '.csv'] }).catch(error => {
    const isGone = error instanceof Error && error.name === 'NotFoundError';
    const text = isGone ? texts[input.from].gone : `文件读取失败：${messageOf(error)}`;
    services.get(toastCenterKey).showErrorToast(text);
    return [];
  });
  if (file) await importFile(services, file, input);
}

export function importFile(services: Services, file: PickedFile, input: ImportInput): Promise<void> {
  return imports.run(async () => {
    // makeRoom is asked only when the file's turn comes. Without it the result is undefined, which
    // counts as yes; only false stops the import.
    if ((await input.makeRoom?.()) !== false) await readAndShow(services, file, input);
  });
}

async function readAndShow(
  services: Services,
  file: PickedFile,
  { from, categoryId, onShown }: ImportInput,
): Promise<void> {
  const toasts = services.get(toastCenterKey);
  const { reading, noEvents, noCalendar, failed } = texts[from];
  // Only the name decides: 'Plan.CSV' is read as a table, and a name with any other ending goes to
  // the ICS parser.
  const isTable = file.name.toLowerCase().endsWith('.csv');
  try {
    const { events, singleDayRules } = await services
      .get(loadingOverlayKey)
      .showWhile(reading, () =>
        isTable
          ? parseEventsCsv(decodeCsvBytes(file.bytes), { categoryId })
          : parseIcsBytesInBackground(file.bytes, { categoryId }),
      );
    if (events.length === 0) {
      toasts.showToast(noEvents);
      return;
    }
    // The bytes are decoded anew for the calendar name, since only events and singleDayRules are
    // taken from the parse above. A table passes no name.
    await showCategoryPickerSheet(services, events, {
      ...{ categoryId, singleDayRules, onShown, isFile: true },
      calendarName: isTable ? undefined : calendarNameIn(decodeIcsBytes(file.bytes)),
      onImported: isTable
        ? () => reportFeatureAction(services.get(usageEventsKey), 'schedule', 'import_csv')
        : imported => recordIcsImportUsage(services, imported),
    });
  } catch (error) {
    if (error instanceof IcsParseException) {
      toasts.showErrorToast(noCalendar + error.message);
    } else if (error instanceof CsvImportError) {
      const isRead = error instanceof CsvImportException;
      toasts.showErrorToast(`${isRead ? 'CSV解析失败' : '文件读取失败'}：${error.message}`);
    } else {
      console.error('ICS文件导入失败:', error);
      toasts.showErrorToast(failed);
    }
  }
}

function calendarNameIn(text: string): string | undefined {
  // For `X-WR-CALNAME;VALUE=TEXT:Work\, home` the part before the colon takes in the parameter and
  // the group holds `Work\, home`, which unescapes to `Work, home`. Without a match, name is
  // undefined and so is the result.
  const [, name] = /^X-WR-CALNAME[^:\r\n]*:(.*)$/im.exec(text) ?? [];
  return name && unescapeIcsText(name).trim();
}

function recordIcsImportUsage(services: Services, { length }: readonly CalendarEvent[]): void {
  // An import that took in nothing is not counted.
  if (length > 0) services.get(usageEventsKey).record('import_ics', { count: String(length) });
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
