/*
 * Draws the calendar accounts as foldable sections, with a checkbox row for each calendar, or a
 * placeholder when there is no account to list. One `CalendarAccountsListState` is made at the top
 * and handed down. Sections and rows read from it what to draw and send presses back to it, and
 * keep no state of their own here. The menus are loaded when they are opened.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import { useContext } from 'react';
import { EmptyState, type EmptyStateProps } from '../../../ui_common/cards/empty_state.tsx';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { PanelList } from '../../../ui_common/side_panel/panel_list.tsx';
import { PanelMoreButton } from '../../../ui_common/side_panel/panel_more_button.tsx';
import { PanelCheckboxRow } from '../../../ui_common/side_panel/panel_row.tsx';
import { PanelSection } from '../../../ui_common/side_panel/panel_section.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import type { CalendarAccount } from '../calendar_account.ts';
import type { CalendarCategory } from '../calendar_category.ts';
import styles from './calendar_accounts_list.module.css';
import { type CalendarAccountsListOptions, CalendarAccountsListState } from './calendar_accounts_list.ts';

/**
 * What is declared here only affects the drawing. The inherited options go on to the list state.
 */
interface CalendarAccountsListProps extends CalendarAccountsListOptions {
  readonly emptyTitle?: string | undefined;
  readonly emptyMessage?: string | undefined;
  readonly emptyAction?: EmptyStateProps['action'];
  /** Whether the accounts start unfolded, where there is room for all calendars. */
  readonly startsOpen?: boolean | undefined;
}

/** All accounts with their calendars, to show and hide them, and with what can be done with each. */
export function CalendarAccountsList({
  emptyTitle = '暂无日历',
  emptyMessage = '当前还没有可展示的日历内容。',
  emptyAction,
  startsOpen = false,
  ...options
}: CalendarAccountsListProps) {
  const services = useContext(ServicesContext);
  // The component's own props have been taken out by now, so `options` holds just what the state
  // needs besides the services.
  const list = useViewState(CalendarAccountsListState, { ...options, services });
  // The getter filters the accounts on each read. One read serves both the placeholder and the
  // sections, so the two agree.
  const { accounts } = list;
  return (
    <div className={styles.list}>
      {accounts.length === 0 && (
        <EmptyState icon={CalendarMonthOutlined} text={emptyTitle} hint={emptyMessage} action={emptyAction} />
      )}
      {accounts.map(account => (
        <AccountTile key={account.id} list={list} account={account} startsFolded={!startsOpen} />
      ))}
    </div>
  );
}

interface TileProps {
  readonly list: CalendarAccountsListState;
  readonly account: CalendarAccount;
}

/**
 * `startsFolded` is the opposite of the list's `startsOpen`, so sections are folded unless the
 * caller asks otherwise.
 */
function AccountTile({ list, account, startsFolded }: TileProps & { readonly startsFolded: boolean }) {
  const services = useContext(ServicesContext);
  const { displayName, calendars } = account;
  // An account without a menu still gets the button while it syncs, as the button shows that it is
  // busy. It then has no `onOpen`.
  const hasMenu = list.hasMenu(account);
  const isSyncing = list.isAccountSyncing(account);
  // The value is null when only some calendars are shown. With 2 of 5 shown, a press shows all 5
  // and the next one hides all 5. For an account without calendars the state would be true, as 0
  // of 0 are shown, so the box is left out below.
  const checkbox = {
    label: `显示${displayName}的全部日历`,
    value: list.accountCalendarsCheckState(account),
    // The promise can be dropped, because a failure to store is dealt with inside the list.
    onChange: () => void list.toggleAccountCalendars(account),
  };

  async function openMenu(button: Anchor): Promise<void> {
    const { showAccountMenu } = await import('./show_account_menu.tsx');
    await showAccountMenu(services, account, button);
  }

  return (
    <PanelSection
      title={displayName}
      note={list.noteOf(account)}
      checkbox={calendars.length > 0 ? checkbox : undefined}
      actions={
        (hasMenu || isSyncing) && (
          <PanelMoreButton
            label={displayName}
            isBusy={isSyncing}
            onOpen={hasMenu ? button => void openMenu(button) : undefined}
          />
        )
      }
      startsFolded={startsFolded}
    >
      <PanelList>
        {calendars.map(category => (
          <CalendarRow key={category.id} list={list} account={account} category={category} />
        ))}
      </PanelList>
    </PanelSection>
  );
}

/**
 * A press on the box goes to the list as a toggle, not as a value: the list works out the new
 * state from what it shows at that moment.
 */
function CalendarRow({ list, account, category }: TileProps & { readonly category: CalendarCategory }) {
  const services = useContext(ServicesContext);
  const { id, name, color } = category;

  async function openMenu(place: Anchor): Promise<void> {
    // Fetched when it is opened: the first page can do without the menu.
    const { showCalendarMenu } = await import('./show_calendar_menu.tsx');
    // The menu gets a callback for the colour and need not know the list. Only the colour is
    // passed on as a change, so the calendar's other values are left alone.
    await showCalendarMenu(services, category, account, place, next => list.recolor(category, next));
  }

  // The box and the faintness are independent. When another calendar is singled out, this row
  // turns faint though its box may stay ticked. The lock marks calendars that cannot be written
  // to, except those of the special account.
  return (
    <PanelCheckboxRow
      item={{
        ...{ key: id, label: name, color },
        isBusy: list.isCalendarSyncing(category),
        onMore: place => void openMenu(place),
      }}
      value={list.isShown(category)}
      onChange={() => void list.toggleCalendar(category)}
      sign={
        list.isLocked(category) && (
          <Hint title="只读日历，日程不可编辑或拖动">
            <LockOutlined className={styles.lock} />
          </Hint>
        )
      }
      isFaint={list.isLeftOut(category)}
    />
  );
}
