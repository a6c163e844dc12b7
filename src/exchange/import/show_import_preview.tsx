import type { Services } from '../../app_state/services.ts';
import { nextTurn } from '../../base/async/in_turns.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { EventImportSheetState, type ImportOptions } from './event_import_sheet.ts';
import { EventImportSheet } from './event_import_sheet.tsx';
import { importMemoryKey } from './import_memory.ts';

/** Shows events, lets the user change them and choose their calendar. Resolves when it is closed: true after an import. */
export async function showCategoryPickerSheet(
  services: Services,
  events: readonly CalendarEvent[],
  options?: ImportOptions,
): Promise<boolean> {
  // Without all events it would be unknown what a calendar has already.
  const isLoaded = await loadedOrTold(services, services.get(eventManagerKey), '导入失败，请稍后重试。');
  if (!isLoaded) return false;
  if (options?.isFile) await services.get(importMemoryKey).load();
  const presenter = services.get(presenterKey);
  const sheet = new EventImportSheetState(services, events, options);
  // Thousands of events take a frame by now, and to draw them takes the next one.
  await nextTurn();
  const closed = presenter.showAdaptiveFormSheet<true>(
    '导入日程',
    close => <EventImportSheet sheet={sheet} onImported={() => close(true)} />,
    {
      maxWidth: 600,
      isTitleHidden: true,
      hasUnsavedText: () => sheet.isChanged,
      mayClose: async () => !sheet.isChanged || mayGiveUpImport(services, '日程'),
    },
  );
  options?.onShown?.();
  return (await closed) === true;
}

/** Asks whether to give up items that were changed before their import. */
export function mayGiveUpImport(services: Services, noun: '日程' | '待办'): Promise<boolean> {
  return services.get(presenterKey).showConfirmDialog({
    title: '放弃导入？',
    message: `这些${noun}还没有导入，刚才的修改也会丢失。`,
    confirmLabel: '放弃',
    cancelLabel: '继续',
    destructive: true,
  });
}
