/*
 * Draws the bar above month and cards from the state the page hands down, and turns presses into
 * calls on that state, the page opener or a dialog. While cards are arranged, the actions for the
 * month give way to one that adds a card, through the handle `CardsOfDay` keeps in `page.cards`;
 * with no cards mounted, that press does nothing. Settings and search have a button only where the
 * opener can open their page.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import DashboardCustomizeOutlined from '@mui/icons-material/DashboardCustomizeOutlined';
import MenuRounded from '@mui/icons-material/MenuRounded';
import ReplyRounded from '@mui/icons-material/ReplyRounded';
import SearchRounded from '@mui/icons-material/SearchRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext } from 'react';
import { searchPageKey, settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { SyncStatusButton } from '../../cloud/ui/sync_status_button.tsx';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { showYearMonthPanel } from '../../month_grid/small/show_year_month_panel.tsx';
import { AccountAvatar } from '../../ui_common/account/account_avatar.tsx';
import { useAccount } from '../../ui_common/account/use_account.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { AlmanacHomePageState } from './almanac_home_page.ts';
import styles from './almanac_top_bar.module.css';

/** Which month it is, and what can be done from here. */
export function AlmanacTopBar({ page }: { readonly page: AlmanacHomePageState }) {
  const services = useContext(ServicesContext);
  const pages = services.get(pageOpenerKey);
  const presenter = services.get(presenterKey);
  // Decides only the picture on the first button: without an account it is the menu icon, and a
  // press opens the same menu either way.
  const hasAccount = useAccount() !== null;
  // Taken once per drawing, so the menu and the month panel start from the date that was on view
  // when their button was pressed.
  const { focusedDate } = page;
  return (
    <header className={styles.bar}>
      <ButtonBase
        className={styles.account}
        aria-label="菜单"
        onClick={async ({ currentTarget }) => {
          // The module of the menu is loaded on demand. `currentTarget` is taken out of the event
          // before this wait, because React clears it once the handler has given back control.
          const { showSideMenu } = await import('./side_menu.tsx');
          await showSideMenu(services, focusedDate, currentTarget);
        }}
      >
        {hasAccount ? <AccountAvatar size={28} /> : <MenuRounded />}
      </ButtonBase>
      <h1 className={styles.title} aria-live="polite">
        <ButtonBase
          className={styles.month}
          aria-label={`${monthText(focusedDate)}，选择年月`}
          aria-haspopup="dialog"
          onClick={async event => {
            // The arguments are evaluated before the wait, so `currentTarget` is still the button
            // here. Read after it, the panel's anchor would be null.
            const chosen = await showYearMonthPanel(presenter, focusedDate, event.currentTarget);
            // Without a chosen date the month stays as it is.
            if (chosen) page.setFocusedDate(chosen);
          }}
        >
          {monthText(focusedDate)}
          <ArrowDropDownRounded />
        </ButtonBase>
      </h1>
      {page.isArranging && (
        <CvAppBarActionButton
          icon={<AddRounded />}
          tooltip="添加小组件"
          density="dense"
          onClick={() => page.cards?.addCard()}
        />
      )}
      {/* One button for both, so that it keeps the focus. */}
      <CvAppBarActionButton
        icon={page.isArranging ? <CheckRounded /> : <DashboardCustomizeOutlined />}
        tooltip={page.isArranging ? '完成编辑' : '编辑卡片'}
        density="dense"
        iconSize={page.isArranging ? 20 : 18}
        className={(page.isArranging && styles.filled) || ''}
        onClick={() => page.setArranging(!page.isArranging)}
      />
      {!page.isArranging && <MonthActions page={page} />}
      {pages.canOpen(settingsPageKey) && (
        <CvAppBarActionButton
          icon={<SettingsOutlined />}
          tooltip="设置"
          density="dense"
          onClick={() => pages.open(settingsPageKey)}
        />
      )}
    </header>
  );
}

/**
 * The bar mounts this only while no cards are arranged, so nothing in here has to check for that.
 * The fragment adds no element of its own: the buttons are laid out as direct children of the
 * header, like those around them.
 */
function MonthActions({ page }: { readonly page: AlmanacHomePageState }) {
  const services = useContext(ServicesContext);
  // On a phone the bar has no button for a new event. Elsewhere the editor starts at the focused
  // date and is anchored to the pressed button.
  const isPhone = usePhoneLayout();
  const pages = services.get(pageOpenerKey);
  // `isToday` takes away the way back when the focused day needs none.
  const { focusedDate, isToday } = page;
  return (
    <>
      {!isPhone && (
        <CvAppBarActionButton
          icon={<AddRounded />}
          tooltip="新建日程"
          density="dense"
          onClick={event =>
            services
              .get(itemEditorKey)
              .showEventEditor({ tab: 'event', start: focusedDate, anchor: event.currentTarget })
          }
        />
      )}
      {!isToday && (
        <CvAppBarActionButton
          icon={<ReplyRounded />}
          tooltip="返回今天"
          density="dense"
          className={styles.filled ?? ''}
          onClick={() => page.returnToday()}
        />
      )}
      <SyncStatusButton density="dense" />
      {pages.canOpen(searchPageKey) && (
        <CvAppBarActionButton
          icon={<SearchRounded />}
          tooltip="搜索"
          density="dense"
          onClick={() => pages.open(searchPageKey)}
        />
      )}
    </>
  );
}
