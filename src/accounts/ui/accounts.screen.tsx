/*
 * Shows the account pages in the gallery with sample data in place of real servers. Each view
 * passes through Sample, which lays sample calendars and then sample clients around the content.
 * The view of unsent changes adds a third layer with a queue of its own. Each layer reads the
 * services around it and hands down a new Services built on them, so the order of nesting matters.
 */
import { type ReactNode, useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { CalendarMoveLock } from '../../cloud/calendar_move_lock.ts';
import { type SyncQueueManager, syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { sampleOverview } from '../../cloud/unsent/fixtures/sample_overview.ts';
import { SampleCalendars } from '../../events/calendars/accounts_list/sample_calendars.tsx';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { syncMarksKey } from '../../events/calendars/sync_marks.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AccountSync, accountSyncKey } from '../sync/account_sync.ts';
import type { OutsideClient } from '../sync/outside_client.ts';
import { CalendarAccountForm } from './account_form.tsx';
import { LinkAndImportPage } from './link_and_import_page.tsx';
import { SelectAccountListWidget } from './select_account_list_widget.tsx';
import { SubscribedCalendarsPane } from './subscribed_calendars_pane.tsx';
import { UnsentChangesPage } from './unsent_changes.tsx';

export const screen: RegisteredScreen = {
  title: '关联与导入',
  views: {
    关联账号: () => <Sample content={<LinkAndImportPage onShowSubscribed={() => {}} />} />,
    添加第三方账号: () => <Sample content={<SelectAccountListWidget onLinked={() => {}} />} />,
    // Opens with name and server filled in from the preset. Any user name and password will do, as
    // the sample client refuses nobody.
    账号表单: () => <Sample content={<CalendarAccountForm input={{ preset: 'icloud' }} />} />,
    已订阅: () => <Sample accounts={subscribed} content={<SubscribedCalendarsPane />} />,
    未同步的更改: () => <Sample accounts={subscribed} content={<SampleUnsentChanges />} />,
    还没有订阅: () => <Sample content={<SubscribedCalendarsPane />} />,
  },
};

/**
 * The second is far longer than the others and serves again as the title of an unsent change.
 */
const names = ['主队赛程', '小学三年级二班的课外活动、家长会安排与所有年级的运动会日程', 'Public holidays'];
/**
 * The ids tie the samples together: 'nas' is the account whose unsent changes are shown, and
 * 'health' the calendar that those changes name. The subscribed calendars cannot be written.
 */
const subscribed = [
  new CalendarAccount({
    ...{ id: 'subscription_account', type: 'subscription', displayName: '其他订阅' },
    calendars: names.map(
      name => new CalendarCategory({ name, accountId: 'subscription_account', isWritable: false }),
    ),
  }),
  new CalendarAccount({
    ...{ id: 'nas', type: 'caldav', displayName: '家里的 NAS' },
    calendars: [new CalendarCategory({ id: 'health', name: '健康', accountId: 'nas' })],
  }),
];
/**
 * Spread into the first two changes only. The third, a deletion, carries neither an error nor a
 * count of tries.
 */
const refused = { categoryId: 'health', retryCount: 3, errorCode: 400 };
/**
 * One array for all views without accounts, so the default is not a new one at each drawing.
 */
const none: readonly CalendarAccount[] = [];

interface SampleProps {
  readonly accounts?: readonly CalendarAccount[];
  readonly content: ReactNode;
}

/**
 * SampleClients takes the account manager from the context around it, so it has to stand inside
 * SampleCalendars to work on the same calendars as the content.
 */
function Sample({ accounts = none, content }: SampleProps) {
  return (
    <SampleCalendars accounts={accounts}>
      <SampleClients>{content}</SampleClients>
    </SampleCalendars>
  );
}

function SampleUnsentChanges() {
  const app = useContext(ServicesContext);
  // Built once and kept, so drawing again does not replace the queue under the page.
  const [services] = useState(() => {
    const { queue } = sampleOverview({
      clock: app.get(deviceKey).clock,
      users: signedInUsers(),
      changes: [
        { title: '例会', place: ['家里的 NAS', '健康'], errorMessage: 'CalDAV接口错误: 400', ...refused },
        { title: names[1] ?? '', errorMessage: '该日历为只读或服务器不支持写操作', ...refused },
        { title: '体检', operationType: 'delete', categoryId: 'health' },
      ],
    });
    // The cast turns off the type check. If the page comes to use more of the queue manager than
    // the sample queue has, that shows only when the view is opened.
    return new Services(app).provide(syncQueueManagerKey, queue as unknown as SyncQueueManager);
  });
  return (
    <ServicesContext value={services}>
      <UnsentChangesPage input={{ accountId: 'nas' }} />
    </ServicesContext>
  );
}

/** A client that lets everybody in, and has nothing to fetch. */
const client: OutsideClient = {
  // Reports success at once without adding an event.
  pullEvents: async () => true,
  // The form merges this answer with the password that was tried, and takes the user as let in
  // because nothing was thrown.
  signIn: async () => ({ email: 'lin@example.com' }),
};

function SampleClients({ children }: { readonly children: ReactNode }) {
  const app = useContext(ServicesContext);
  const [services] = useState(() => {
    const { clock, preferences } = app.get(deviceKey);
    const calendars = app.get(calendarAccountManagerKey);
    const sync = new AccountSync({
      calendars,
      marks: app.get(syncMarksKey),
      moves: new CalendarMoveLock(),
      clock,
      preferences,
    });
    // These are all the types that accountKinds uses, so the list shows all eleven rows.
    // 'subscription' has no client, and its sample account therefore gets no account actions.
    for (const type of ['system', 'caldav', 'google', 'outlook'] as const) {
      sync.addClient(type, async () => client);
    }
    // The content finds this sync under the usual key, and what is not provided here is meant to
    // come from the services around it.
    return new Services(app).provide(accountSyncKey, sync);
  });
  return (
    <ServicesContext value={services}>
      <main style={{ display: 'flex', flexDirection: 'column', height: '100dvh' }}>{children}</main>
    </ServicesContext>
  );
}
