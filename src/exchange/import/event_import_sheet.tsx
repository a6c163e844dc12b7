/*
 * Shows the events of an import in an embedded calendar, with notices, a reminder choice and a
 * footer that picks the calendar and starts the import. The sheet object passed in holds the
 * state: controls call its methods, and a change of its revision redraws the component. The
 * calendar and the hosts beside it run under a second ServicesContext with the sheet's preview
 * services, while the component itself uses the outer ones. A successful import ends in
 * onImported.
 */
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { CalendarPage } from '../../calendar_ui/page/calendar_page.tsx';
import { calendarViews } from '../../calendar_ui/page/calendar_views.tsx';
import { ItemPanelHost } from '../../calendar_ui/panel/item_panel_host.tsx';
import { ItemEditorHost } from '../../editing/open/item_editor_host.tsx';
import { CalendarSelector } from '../../events/calendars/selector/calendar_selector.tsx';
import { PresenterHost } from '../../ui_common/dialogs/presenter_host.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { LabelledSegmentRow } from '../../ui_common/segments/labelled_segment_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './event_import_sheet.module.css';
import type { EventImportSheetState, ImportReminderMode } from './event_import_sheet.ts';

/**
 * The ids only select: the order on screen is that of calendarViews, and an id unknown there drops
 * out silently. 'list' has to stay, as the page below starts with it.
 */
const offeredViews = new Set(['days3', 'week', 'month', 'list']);
const views = calendarViews.filter(({ id }) => offeredViews.has(id));

const reminderModes: readonly { readonly value: ImportReminderMode; readonly label: string }[] = [
  { value: 'source', label: '使用源提醒' },
  { value: 'cvDefault', label: '使用默认提醒' },
];

interface EventImportSheetProps {
  readonly sheet: EventImportSheetState;
  /**
   * Called once importEvents resolves to a true value; after false or an error it stays uncalled.
   */
  readonly onImported: () => void;
}

/** Events to look at, to change and to import. */
export function EventImportSheet({ sheet, onImported }: EventImportSheetProps) {
  // Read above the inner provider, so these are the services around the sheet and not those of its
  // preview. The settings button opens its page through them.
  const services = useContext(ServicesContext);
  // The sheet prop can stay the same object while its fields change, which React does not notice.
  // Without this subscription the count, notices and reminder mode could go stale.
  useNotifier(sheet.revision);
  const { events, isImporting, options, reminderMode } = sheet;

  async function confirm(): Promise<void> {
    if (await sheet.importEvents()) onImported();
  }

  return (
    <div className={styles.sheet}>
      <div className={styles.calendar}>
        <ServicesContext value={sheet.preview}>
          <CalendarPage
            embedded
            views={views}
            initialView="list"
            initialDate={sheet.firstDay}
            minMonthHeight={700}
          />
          <ItemPanelHost />
          <ItemEditorHost />
          <PresenterHost />
        </ServicesContext>
      </div>
      {sheet.notices.length > 0 && (
        <div className={styles.notices}>
          {sheet.notices.map(notice => (
            <p key={notice}>{notice}</p>
          ))}
          {sheet.hasDisputed && (
            <Button size="small" className={styles.more ?? ''} onClick={() => sheet.takeFromFile()}>
              改用文件里的
            </Button>
          )}
          {sheet.hasDeleted && (
            <Button size="small" className={styles.more ?? ''} onClick={() => sheet.bringDeleted()}>
              也导入已删除的
            </Button>
          )}
        </div>
      )}
      {options.isFile && (
        <LabelledSegmentRow
          label="提醒设置"
          labelWidth={64}
          value={reminderMode}
          options={reminderModes}
          onChange={mode => sheet.chooseReminders(mode)}
          settingsTooltip="通知与提醒设置"
          settingsActive={reminderMode === 'cvDefault'}
          onSettings={() => services.get(pageOpenerKey).open(settingsPageKey, 'reminders')}
        />
      )}
      <footer className={styles.footer}>
        <CalendarSelector
          value={sheet.categoryId}
          onChange={id => sheet.retagEvents(id)}
          width={140}
          height={36}
          disabled={isImporting}
          newName={options.calendarName}
        />
        <SaveButton saving={isImporting} disabled={events.length === 0} onClick={confirm}>
          {isImporting ? '导入中...' : `导入（${events.length}）`}
        </SaveButton>
      </footer>
    </div>
  );
}
