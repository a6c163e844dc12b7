import { useContext } from 'react';
import { CalendarAccountsList } from '../../events/calendars/accounts_list/calendar_accounts_list.tsx';
import { showCalendarEditor } from '../../events/calendars/editor/show_calendar_editor.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { accountSyncKey } from '../sync/account_sync.ts';
import styles from './subscribed_calendars_pane.module.css';

/** 已订阅: the calendars that come from elsewhere. */
export function SubscribedCalendarsPane() {
  const services = useContext(ServicesContext);
  const { canLinkAccounts } = useService(accountSyncKey);
  return (
    <div className={styles.page}>
      <CalendarAccountsList
        startsOpen
        emptyTitle="还没有已订阅的日历"
        emptyMessage={`你可以先通过${canLinkAccounts ? '关联账号、' : ''}网址订阅或文件导入，添加需要同步的日历。`}
        emptyAction={{
          label: '通过网址订阅',
          run: () => showCalendarEditor(services, { subscribes: true }),
        }}
      />
    </div>
  );
}
