/*
 * Shows the card's day in one of three layouts, chosen by size, which share one state object.
 * Steps, presses on days and the way back to today all go through that state, which asks the board
 * for the new date; the layouts then draw from the new props. Each layout is wrapped in a common
 * container that finds days by their data-day attribute, to show a hint under the pointer and to
 * open a day on a double press. Every data-day inside it must therefore hold an epoch day number.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import TodayOutlined from '@mui/icons-material/TodayOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import { type MouseEvent, type ReactNode, useContext, useMemo } from 'react';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { monthDayText, monthText } from '../../../calendar_core/days/date_texts.ts';
import { type DayLunarInfo, dayLabelsKey } from '../../../calendar_core/festivals/day_labels.ts';
import { MonthPage } from '../../../month_grid/grid/month_page.tsx';
import type { MonthPageOptions } from '../../../month_grid/grid/month_page_options.ts';
import { monthGeometry } from '../../../month_grid/month_geometry.ts';
import { WeekdayHeader } from '../../../month_grid/months/weekday_header.tsx';
import { CompactMonthCalendar } from '../../../month_grid/small/compact_month_calendar.tsx';
import { PartHints } from '../../../ui_common/hints/part_hints.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useRoom } from '../../../ui_common/split/use_room.tsx';
import { ServicesContext, useService } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { useTextMeasure } from '../../../ui_common/text_measure/use_text_measure.tsx';
import type { CardActions, CardProps } from '../card_props.ts';
import { DayHint, dayOffText } from './day_hint.tsx';
import { DayPanel } from './day_panel.tsx';
import styles from './month_calendar_card.module.css';
import { MonthCalendarCardState, plansOnly } from './month_calendar_card.ts';
import { MonthHead } from './month_head.tsx';

interface LayoutProps extends Pick<CardProps, 'actions' | 'cornerInset'> {
  readonly calendar: MonthCalendarCardState;
}

/** 日历: the card's day alone, beside its month, or in it. */
export function MonthCalendarCard({ size, date, actions, cornerInset }: CardProps) {
  const services = useContext(ServicesContext);
  const calendar = useViewState(MonthCalendarCardState, { services, date, actions });
  // Any size other than small and medium gets the whole month. The state is held here, above the
  // layout, because another size swaps the layout for a different component and mounts it afresh.
  const Layout = size === 'small' ? DayAlone : size === 'medium' ? DayBesideMonth : WholeMonth;
  return (
    <div inert={!actions} className={styles.card}>
      <Layout {...{ calendar, actions, cornerInset }} />
    </div>
  );
}

/**
 * Gives the container no onOpen: the day is a button here, and one press opens it already.
 */
function DayAlone({ calendar, actions }: LayoutProps) {
  return (
    <Days calendar={calendar} className={styles.card}>
      <DayButton info={calendar.info} actions={actions} />
    </Days>
  );
}

interface DayButtonProps {
  readonly info: DayLunarInfo;
  readonly actions: CardActions | null;
  /**
   * Passed on to the panel, which then says 星期三 instead of 1月 · 星期三, as the title above names the
   * month.
   */
  readonly isBesideMonth?: boolean;
}

/** The day, which opens in the calendar where that is another page. */
function DayButton({ info, actions, ...panel }: DayButtonProps) {
  const { date } = info;
  const open = actions?.openDate;
  // Shared by the button and the plain element, so that the hint finds the day in both cases.
  const day = { 'data-day': date.epochDay, className: styles.panel };
  const content = <DayPanel info={info} {...panel} />;
  if (!open) return <div {...day}>{content}</div>;
  return (
    <ButtonBase {...day} aria-description="查看日历" onClick={() => open(date)}>
      {content}
    </ButtonBase>
  );
}

function DayBesideMonth({ calendar, actions }: LayoutProps) {
  const { info, isToday } = calendar;
  // Also the fallback when the small month reports an empty selection: selectDate then gets the
  // day already shown and does nothing.
  const { date } = info;
  return (
    <Days calendar={calendar} className={styles.halves} onOpen={actions?.openDate}>
      <div className={styles.day}>
        <div className={styles.turns}>
          <CvAppBarActionButton
            icon={<ChevronLeftRounded />}
            tooltip="上个月"
            size={24}
            iconSize={16}
            onClick={() => calendar.stepMonth(-1, true)}
          />
          <span className={styles.title}>{monthText(date)}</span>
          <CvAppBarActionButton
            icon={<ChevronRightRounded />}
            tooltip="下个月"
            size={24}
            iconSize={16}
            onClick={() => calendar.stepMonth(1, true)}
          />
        </div>
        <DayButton {...{ info, actions }} isBesideMonth />
        {!isToday && (
          <CvAppBarActionButton
            icon={<TodayOutlined />}
            tooltip="回到今天"
            size={24}
            iconSize={14}
            className={styles.back}
            onClick={() => calendar.selectDate(calendar.today)}
          />
        )}
      </div>
      <CompactMonthCalendar
        displayMonth={date}
        initialSelection={[date]}
        onSelectionChange={([day = date]) => calendar.selectDate(day)}
        interactive
        choosesDay
        fillsHeight
        dots={calendar.dots}
      />
    </Days>
  );
}

function WholeMonth({ calendar, actions, cornerInset }: LayoutProps) {
  // The month page gets the selection object itself. When its day changes, the state asks the
  // board for that day, and the answer is written back into the selection. This ends there, since
  // selectDate ignores the day already shown.
  const { info, isToday, selection } = calendar;
  const { date, hasMark, label, lunarDate } = info;
  const { weekStart } = useService(appSettingsKey);
  // While the measured width is 0 the month page is not drawn, so the meaningless font sizes
  // worked out from a height of 0 reach nobody.
  const [{ width, height }, measure] = useRoom();
  const { textScale } = useTextMeasure();
  // Keyed by year and month, so that choosing another day of the same month keeps this object, and
  // with it the options below.
  const month = useMemo(() => DateTime.wall(date.year, date.month), [date.year, date.month]);
  // At a text scale of 1, a height of 204 gives six weeks of 34 each and a font size of (34 - 9) /
  // 1.83, about 13.7. At 170 the month has only the rows it needs: with five, each is 34 high
  // again and the size is the same. At 300 the result would be 22.4, and the limit of 15 applies.
  // Dividing by the text scale keeps enlarged text within the same row.
  const options = useMemo((): MonthPageOptions => {
    // All months have six weeks, unless their days could not be read then.
    const weekCount = height < 6 * 34 ? monthGeometry(month, weekStart).rowCount : 6;
    // With its label and the dots, a day must be a little less high than its week.
    const dayFontSize = Math.min((height / weekCount - 9) / 1.83 / textScale, 15);
    // The filter is the one the state uses for its titles, so the dots and the hints agree on what
    // counts as a plan. Title and weekdays are drawn outside the page, and the lunar size follows
    // the day size.
    return {
      ...{
        filter: plansOnly,
        showsDots: 'ofItems',
        showsMarks: false,
        showsHeader: false,
        showsLines: false,
      },
      ...{ weekCount, emphasisedMonth: month, showsWeekNumbers: false },
      ...{ dayFontSize, lunarFontSize: 0.65 * dayFontSize },
    };
  }, [month, weekStart, height, textScale]);
  // Steps here go to the 1st of the other month, unlike in the medium layout, which keeps the day.
  // The line at the bottom carries data-day as well, so it has the hint and the double press of a
  // day; its empty parts are filtered out, such as the day-off text of an ordinary day.
  return (
    <Days calendar={calendar} className={styles.whole} onOpen={actions?.openDate}>
      <MonthHead
        title={monthText(date)}
        onStep={months => calendar.stepMonth(months, false)}
        onToday={isToday ? null : () => calendar.selectDate(calendar.today)}
        cornerInset={cornerInset}
      />
      <WeekdayHeader weekStart={weekStart} inset={0} />
      <div ref={measure} className={styles.month}>
        {width > 0 && <MonthPage {...{ month, width, height, selection, options }} />}
      </div>
      <p data-day={date.epochDay} className={styles.line}>
        {[
          monthDayText(date),
          lunarDate && `农历${lunarDate.monthDayText}`,
          hasMark && label,
          dayOffText(info),
        ]
          .filter(Boolean)
          .map(part => (
            <span key={String(part)}>{part}</span>
          ))}
      </p>
    </Days>
  );
}

interface DaysProps {
  readonly calendar: MonthCalendarCardState;
  /**
   * Undefined when there are no actions or they have no openDate; a double press then does
   * nothing.
   */
  readonly onOpen?: ((day: DateTime) => void) | undefined;
  readonly className: string | undefined;
  readonly children: ReactNode;
}

/**
 * Reverses the epochDay written into data-day. Without that attribute the number would be NaN, so
 * pass only elements matched by [data-day].
 */
const dayOf = (element: HTMLElement) => DateTime.ofEpochDay(Number(element.dataset.day));

/** Days that show what is on them under the pointer, and open when they are pressed twice. */
function Days({ calendar, onOpen, className, children }: DaysProps) {
  const labels = useService(dayLabelsKey);

  function open({ target }: MouseEvent): void {
    // The press may land on a number or label within a day, so the search climbs to the nearest
    // element that carries one. Between days it finds none, and nothing opens.
    const day = target instanceof Element && target.closest<HTMLElement>('[data-day]');
    if (day) onOpen?.(dayOf(day));
  }

  return (
    <PartHints
      className={className}
      parts="[data-day]"
      hintOf={element => {
        const day = dayOf(element);
        // The plans come after what the calendar says of the day. They are looked up in the 42
        // days of the card's grid.
        return <DayHint info={labels.forDate(day)} last={calendar.plansOn(day)} />;
      }}
      onDoubleClick={open}
    >
      {children}
    </PartHints>
  );
}
