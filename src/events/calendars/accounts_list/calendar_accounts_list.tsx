import ArrowRightRounded from '@mui/icons-material/ArrowRightRounded';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import LockOutlined from '@mui/icons-material/LockOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import Checkbox from '@mui/material/Checkbox';
import { type ReactNode, useContext, useId } from 'react';
import { CardPlaceholderTile } from '../../../ui_common/cards/card_placeholder_tile.tsx';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import type { CalendarAccount } from '../calendar_account.ts';
import type { CalendarCategory } from '../calendar_category.ts';
import styles from './calendar_accounts_list.module.css';
import { type CalendarAccountsListOptions, CalendarAccountsListState } from './calendar_accounts_list.ts';
import { CalendarCheckbox } from './calendar_checkbox.tsx';

interface CalendarAccountsListProps extends CalendarAccountsListOptions {
  readonly emptyTitle?: string | undefined;
  readonly emptyMessage?: string | undefined;
  /** Below the last account. */
  readonly footer?: ReactNode;
}

/** All accounts with their calendars, to show and hide them, and with what can be done with each. */
export function CalendarAccountsList({
  emptyTitle = '暂无日历',
  emptyMessage = '当前还没有可展示的日历内容。',
  footer,
  ...options
}: CalendarAccountsListProps) {
  const services = useContext(ServicesContext);
  const list = useViewState(CalendarAccountsListState, { ...options, services });
  const { accounts } = list;
  return (
    <div className={styles.list}>
      {accounts.length === 0 && (
        <div className={styles.empty}>
          <CardPlaceholderTile icon={<CalendarMonthOutlined />} title={emptyTitle} subtitle={emptyMessage} />
        </div>
      )}
      {accounts.map(account => (
        <AccountTile key={account.id} list={list} account={account} />
      ))}
      {footer}
    </div>
  );
}

interface TileProps {
  readonly list: CalendarAccountsListState;
  readonly account: CalendarAccount;
}

function AccountTile({ list, account }: TileProps) {
  const id = useId();
  const { displayName, calendars } = account;
  const isExpanded = list.isExpanded(account);
  const check = list.accountCalendarsCheckState(account);
  return (
    <section aria-labelledby={id}>
      <div className={`${styles.row} ${styles.account}`}>
        {calendars.length > 0 && (
          <Checkbox
            size="small"
            className={styles.check}
            checked={check === true}
            indeterminate={check === null}
            onChange={() => list.toggleAccountCalendars(account)}
            slotProps={{ input: { 'aria-label': `显示${displayName}的全部日历` } }}
          />
        )}
        <h3 id={id}>
          <button type="button" aria-expanded={isExpanded} onClick={() => list.toggleExpanded(account)}>
            <ArrowRightRounded className={styles.arrow} />
            <span className={styles.name} title={displayName}>
              {displayName}
            </span>
          </button>
        </h3>
      </div>
      {isExpanded && (
        <ul>
          {calendars.map(category => (
            <CalendarRow key={category.id} list={list} account={account} category={category} />
          ))}
        </ul>
      )}
    </section>
  );
}

function CalendarRow({ list, account, category }: TileProps & { readonly category: CalendarCategory }) {
  const services = useContext(ServicesContext);
  const id = useId();
  const { name, color } = category;

  async function openMenu(button: Anchor): Promise<void> {
    // The first page can do without it.
    const { showCalendarMenu } = await import('./show_calendar_menu.tsx');
    await showCalendarMenu(services, category, account, button, next => list.recolor(category, next));
  }

  return (
    <li className={`${styles.row} ${list.isLeftOut(category) ? styles.leftOut : ''}`}>
      <CalendarCheckbox
        id={id}
        color={color}
        value={list.isShown(category)}
        onChange={() => list.toggleCalendar(category)}
      />
      <label htmlFor={id}>
        {list.isLocked(category) && (
          <Hint title="只读日历，日程不可编辑或拖动">
            <LockOutlined className={styles.lock} />
          </Hint>
        )}
        <span className={styles.name} title={name}>
          {name}
        </span>
      </label>
      <CvAppBarActionButton
        icon={<MoreHorizRounded />}
        tooltip="更多操作"
        density="dense"
        iconSize={18}
        className={styles.more ?? ''}
        aria-haspopup="menu"
        onClick={({ currentTarget }) => openMenu(currentTarget)}
      />
    </li>
  );
}
