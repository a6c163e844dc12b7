/*
 * Draws the page of the small calendar: a header with buttons, the month list and the cards of the
 * selected day. One SmallCalendarState holds the day and the month, and the header, the grid and
 * the cards all read from it and write back to it. Services come from the surrounding context,
 * which has to hold those made for the small window; through them, forms and pages open in the
 * main window, while dialogs and messages appear in the hosts drawn at the end of this page.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import KeyboardArrowDownRounded from '@mui/icons-material/KeyboardArrowDownRounded';
import KeyboardArrowUpRounded from '@mui/icons-material/KeyboardArrowUpRounded';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import PushPinOutlined from '@mui/icons-material/PushPinOutlined';
import PushPinRounded from '@mui/icons-material/PushPinRounded';
import ReplyRounded from '@mui/icons-material/ReplyRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext, useDeferredValue, useMemo } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { monthCardLayoutKey } from '../../home/boards/card_board.ts';
import { MonthCardView } from '../../home/month_cards/month_card_view.tsx';
import { MonthCardsContext } from '../../home/month_cards/month_cards_context.tsx';
import type { MonthPageActions, MonthPageOptions } from '../../month_grid/grid/month_page_options.ts';
import { MenuBarMonthList } from '../../month_grid/months/menu_bar_month_list.tsx';
import { WeekdayHeader } from '../../month_grid/months/weekday_header.tsx';
import { showYearMonthPanel } from '../../month_grid/small/show_year_month_panel.tsx';
import { openShiftOfDay } from '../../special_days/shifts/day/open_shift_of_day.tsx';
import { AccountAvatar } from '../../ui_common/account/account_avatar.tsx';
import { useAccount } from '../../ui_common/account/use_account.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { PresenterHost } from '../../ui_common/dialogs/presenter_host.tsx';
import { FeedbackHost } from '../../ui_common/feedback/feedback_host.tsx';
import { type Anchor, anchorAt } from '../../ui_common/menus/menu_place.ts';
import { tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './small_calendar.module.css';
import { SmallCalendarState } from './small_calendar.ts';
import type { LeadToMain } from './small_calendar_services.ts';
import type { SmallCalendarWindow } from './small_calendar_window.ts';

interface SmallCalendarProps {
  /**
   * The page uses it only to read and flip isPinned, which decides whether the window stays when
   * the user presses elsewhere.
   */
  readonly frame: SmallCalendarWindow;
  /**
   * Needed for actions that do not go through a service which already leads to the main window,
   * such as opening the account.
   */
  readonly lead: LeadToMain;
}

/**
 * Defined once outside the component, so that each draw hands the month list the same object.
 */
const options: MonthPageOptions = { showsDots: true, showsHeader: false, showsWeekNumbers: false };

/** 月历 in the small window beside the icon in the tray. */
export function SmallCalendar(props: SmallCalendarProps) {
  const services = useContext(ServicesContext);
  const page = useViewState(SmallCalendarState, { services });
  const { weekStart, showOtherMonthDates } = services.get(appSettingsKey);
  // Keeps the same actions from draw to draw, as the page is drawn again on each change of day or
  // month.
  const actions = useMemo<MonthPageActions>(
    () => ({
      // The pressed day is passed on, since createEvent would otherwise take the selected one.
      onDayDoublePressed: day => page.createEvent(day),
      onDayMenu(day, point) {
        // Selects the day before the menu opens, so that the marker and the cards show the day the
        // menu is about. Unlike showDate, this does not ask the months to move.
        page.selection.day = day;
        const createEvent = () => page.createEvent(day);
        void openShiftOfDay(services, { day, anchor: anchorAt(point), createEvent });
      },
    }),
    [services, page],
  );
  return (
    <div className={styles.page}>
      <Header page={page} {...props} />
      <WeekdayHeader weekStart={weekStart} inset={0} />
      <div className={styles.month}>
        <MenuBarMonthList
          {...{ weekStart, options, actions }}
          months={page.months}
          selection={page.selection}
          continuousWeeks={showOtherMonthDates}
        />
      </div>
      <Cards page={page} />
      <PresenterHost />
      <FeedbackHost />
    </div>
  );
}

interface HeaderProps extends SmallCalendarProps {
  readonly page: SmallCalendarState;
}

/**
 * The arrows ask only the months to move, while the year and month panel and the way back to today
 * go through showDate, which sets the selected day as well. The way back therefore shows when
 * either the day or the month differs from today: with today selected, one step to the next month
 * is enough to bring it up.
 */
function Header({ page, frame, lead }: HeaderProps) {
  const services = useContext(ServicesContext);
  const account = useAccount();
  const { month } = page;
  return (
    <header className={styles.header}>
      <h1>
        <ButtonBase
          className={styles.title}
          aria-label={`${monthText(month)}，选择年月`}
          aria-haspopup="dialog"
          onClick={async ({ currentTarget }) => {
            // Without a choice the month stays as it is. With one, showMonth goes to the chosen
            // month and carries over the day number of the selected day.
            const chosen = await showYearMonthPanel(services.get(presenterKey), month, currentTarget);
            if (chosen) page.showMonth(chosen);
          }}
        >
          {monthText(month)}
          <ArrowDropDownRounded />
        </ButtonBase>
      </h1>
      {!page.isAtToday && (
        <CvAppBarActionButton
          icon={<ReplyRounded />}
          tooltip="返回今天"
          density="dense"
          onClick={() => page.returnToday()}
        />
      )}
      <CvAppBarActionButton
        icon={<KeyboardArrowUpRounded />}
        tooltip="上月"
        density="dense"
        onClick={() => page.months.showPrevious()}
      />
      <CvAppBarActionButton
        icon={<KeyboardArrowDownRounded />}
        tooltip="下月"
        density="dense"
        onClick={() => page.months.showNext()}
      />
      <CvAppBarActionButton
        icon={<AddRounded />}
        tooltip="新建日程"
        density="dense"
        onClick={() => page.createEvent()}
      />
      {account && (
        <CvAppBarActionButton
          icon={<AccountAvatar size={22} />}
          tooltip="个人中心"
          density="dense"
          onClick={() => void lead(() => account.open())}
        />
      )}
      <CvAppBarActionButton
        icon={<MoreVertRounded />}
        tooltip="更多"
        density="dense"
        aria-haspopup="menu"
        onClick={({ currentTarget }) => void showMore(currentTarget)}
      />
    </header>
  );

  // Each entry's value is a function. The menu hands back the chosen one, and it runs only after
  // the menu has given its result.
  async function showMore(anchor: Anchor): Promise<void> {
    const open = await services.get(presenterKey).showAnchoredMenu(
      [
        {
          entries: [
            {
              // This page opener is the small window's own, so the settings open in the main
              // window, after a question if text typed there would be lost.
              value: () => services.get(pageOpenerKey).open(settingsPageKey),
              label: '设置',
              icon: SettingsOutlined,
            },
            {
              // isPinned is a plain field and changing it draws nothing anew. The label, icon and
              // mark are read each time the menu is built, so the next opening shows the new
              // state.
              value: () => {
                frame.isPinned = !frame.isPinned;
              },
              label: frame.isPinned ? '取消固定' : '固定窗口',
              icon: frame.isPinned ? PushPinRounded : PushPinOutlined,
              selected: frame.isPinned || undefined,
            },
          ],
        },
        {
          entries: page.tabIds.map(id => ({
            value: () => page.openTab(id),
            label: tabLabel(id),
            icon: tabIcon(id),
          })),
        },
      ],
      anchor,
      { width: 168 },
    );
    // Nothing is run when the menu closes without a choice.
    open?.();
  }
}

/** The cards of 月历, as the user has laid them out there. */
function Cards({ page }: { readonly page: SmallCalendarState }) {
  // The same layout that the main window uses, so a change to it there shows here too.
  const board = useService(monthCardLayoutKey);
  const cards = useNotifier(board, () => board.items);
  // The month and its marker are drawn first, the cards follow.
  const epochDay = useDeferredValue(page.day.epochDay, null);
  // On the first draw the deferred day is null, so no cards are drawn; a second pass brings the
  // real day. The day is held as a number so that two date objects for the same day leave the
  // context value unchanged. The check is against null because 0 is a valid day number.
  const around = useMemo(
    () =>
      epochDay !== null && {
        date: DateTime.ofEpochDay(epochDay),
        // A card that picks a date moves both the selection and the month above.
        chooseDate: (day: DateTime) => page.showDate(day),
        // Required by the cards' context; here a request for the card menu does nothing.
        showMenu() {},
      },
    [page, epochDay],
  );
  return (
    <div className={styles.cards}>
      {around && (
        <MonthCardsContext value={around}>
          {cards.map(card => (
            <div key={card.id} className={card.size === 'small' ? undefined : styles.wide}>
              <MonthCardView card={card} />
            </div>
          ))}
        </MonthCardsContext>
      )}
    </div>
  );
}
