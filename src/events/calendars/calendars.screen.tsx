/*
 * Registers the gallery screen for the calendar list, the calendar picker and the calendar editor,
 * each in several states. A view wraps its widgets in `SampleCalendars`, which is handed the
 * accounts to show, and `singledOut` or `isSyncing` where the state calls for it. Menus and folded
 * accounts have no prop that opens them here, so `Lists` and `Selectors` click the real buttons
 * once the page is mounted.
 */
import { type ReactNode, useCallback, useState } from 'react';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { CalendarAccountsList } from './accounts_list/calendar_accounts_list.tsx';
import { SampleCalendars } from './accounts_list/sample_calendars.tsx';
import { CalendarAccount } from './calendar_account.ts';
import { CalendarCategory } from './calendar_category.ts';
import styles from './calendars.screen.module.css';
import { NewCategoryWidget } from './editor/new_category_widget.tsx';
import { CalendarSelector } from './selector/calendar_selector.tsx';

/**
 * The views are functions, so they may use `accounts` and `singledOut`, which are set further
 * down: by the time one is drawn, the module has run to its end.
 */
export const screen: RegisteredScreen = {
  title: '日历与账号',
  views: {
    许多日历: () => (
      <SampleCalendars accounts={accounts}>
        <Lists />
      </SampleCalendars>
    ),
    仅显示: () => (
      <SampleCalendars accounts={accounts} singledOut={singledOut}>
        <Lists />
      </SampleCalendars>
    ),
    菜单: () => (
      <SampleCalendars accounts={accounts}>
        <Lists opensMenu />
      </SampleCalendars>
    ),
    正在同步: () => (
      <SampleCalendars accounts={accounts} isSyncing>
        <Lists />
      </SampleCalendars>
    ),
    选择日历: () => (
      <SampleCalendars accounts={accounts}>
        <Selectors />
      </SampleCalendars>
    ),
    // No sample accounts, and the list without `showBuiltInAccounts`.
    没有日历: () => (
      <SampleCalendars accounts={[]}>
        <Pane>
          <CalendarAccountsList />
        </Pane>
      </SampleCalendars>
    ),
    编辑日历: () => (
      <SampleCalendars accounts={accounts}>
        <Editors />
      </SampleCalendars>
    ),
  },
};

/**
 * `others` is spread last, so it wins over the fields before it.
 */
const calendar = (accountId: string, id: string, name: string, color: number, others = {}) =>
  new CalendarCategory({ accountId, id, name, color, ...others });

/**
 * Picked for awkward cases: names too long for a line, a calendar that is read-only, one that is
 * switched off, and an account without calendars. `Editors` takes the second account by its index,
 * so the order matters.
 */
const accounts = [
  new CalendarAccount({
    id: 'nas',
    type: 'caldav',
    displayName: '家里的 NAS 与所有家庭成员共用的那一个账号',
    calendars: [
      calendar('nas', 'school', '小学三年级二班的课外活动与家长会安排', 0xffffeb3b),
      calendar('nas', 'team', 'Quarterly planning and design reviews', 0xff000000, { isWritable: false }),
      calendar('nas', 'health', '健康', 0xff009688, { isEnabled: false }),
    ],
  }),
  new CalendarAccount({
    id: 'subscription_account',
    type: 'subscription',
    displayName: '其他订阅',
    calendars: [
      calendar('subscription_account', 'matches', '主队赛程', 0xffe91e63, {
        isWritable: false,
        calendarUrl: 'https://sports.example.com/matches.ics',
      }),
    ],
  }),
  new CalendarAccount({ id: 'empty', type: 'caldav', displayName: '还没有日历的账号' }),
];
/**
 * 'health' is switched off above, so it shows that singling out counts for more than the switch.
 */
const singledOut = ['health', 'default_category_family'];

function Pane({ children }: { readonly children: ReactNode }) {
  return <section className={styles.pane}>{children}</section>;
}

/** The list with and without the built-in accounts, all of them unfolded. */
function Lists({ opensMenu = false }: { readonly opensMenu?: boolean }) {
  // React calls a ref again when the function changes, so `useCallback` keeps a redraw from
  // clicking a second time. On unmounting, `page` is null and nothing is clicked.
  const open = useCallback(
    (page: HTMLElement | null) => {
      // Picks folded ones alone, since a click on an open one would fold it.
      for (const button of page?.querySelectorAll<HTMLElement>('[aria-expanded="false"]') ?? [])
        button.click();
      // Waits a frame, so that the rows just unfolded are there to be found.
      if (opensMenu) requestAnimationFrame(() => page?.querySelector<HTMLElement>('li button')?.click());
    },
    [opensMenu],
  );
  return (
    <main ref={open} className={styles.page}>
      <Pane>
        <CalendarAccountsList showBuiltInAccounts />
      </Pane>
      <Pane>
        <CalendarAccountsList />
      </Pane>
    </main>
  );
}

function Selectors() {
  // The first two selectors share this id, so a choice in one shows in the other. The last one has
  // an id that no sample calendar bears.
  const [id, setId] = useState('school');
  // Opens the first selector. Choosing a calendar redraws the page; with a new function each time,
  // that would click the button again.
  const open = useCallback((page: HTMLElement | null) => page?.querySelector('button')?.click(), []);
  return (
    <main ref={open} className={styles.page}>
      <CalendarSelector value={id} onChange={setId} />
      <CalendarSelector value={id} onChange={setId} height={32} width={140} />
      <CalendarSelector value="default_category_work" onChange={setId} disabled />
      <CalendarSelector value="gone" onChange={setId} />
    </main>
  );
}

function Editors() {
  // The subscribed calendar, read-only and with an address. The first editor gets no calendar and
  // so shows the form for a new one.
  const category = accounts[1]?.calendars[0];
  const nothing = () => {};
  return (
    <main className={styles.page}>
      <Pane>
        <NewCategoryWidget onSaved={nothing} onCancel={nothing} />
      </Pane>
      <Pane>
        <NewCategoryWidget category={category} onSaved={nothing} onCancel={nothing} onDeleted={nothing} />
      </Pane>
    </main>
  );
}
