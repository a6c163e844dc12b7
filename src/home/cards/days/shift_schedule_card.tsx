import WorkHistoryOutlined from '@mui/icons-material/WorkHistoryOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import { type ComponentProps, type CSSProperties, useRef } from 'react';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { fullDayText, monthDayText, monthText } from '../../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { dayLabelsKey } from '../../../calendar_core/festivals/day_labels.ts';
import {
  firstOfMonthSince1900,
  monthGeometry,
  monthIndexSince1900,
} from '../../../month_grid/month_geometry.ts';
import { WeekdayHeader } from '../../../month_grid/months/weekday_header.tsx';
import { DaysOfMonth, useDayKeys } from '../../../month_grid/small/days_of_month.tsx';
import { ShiftDay } from '../../../special_days/shifts/calendar/shift_day.tsx';
import type { ShiftPlan } from '../../../special_days/shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../../../special_days/shifts/store/arrange_manager.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { PartHints } from '../../../ui_common/hints/part_hints.tsx';
import { cssColor } from '../../../ui_common/look/color.ts';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { CardProps } from '../card_props.ts';
import { resolveCardPlan } from './card_plan.ts';
import { DayHint } from './day_hint.tsx';
import { MonthCalendarCard } from './month_calendar_card.tsx';
import { MonthHead } from './month_head.tsx';
import styles from './shift_schedule_card.module.css';
import { useCardPlanKey } from './use_card_plan_key.tsx';

interface LayoutProps extends CardProps {
  readonly plan: ShiftPlan;
}

/** 排班: the shifts of today and tomorrow, of seven days, or of a month. */
export function ShiftScheduleCard(props: CardProps) {
  const { size, options, actions } = props;
  const manager = useService(arrangeManagerKey);
  const plans = useNotifier(manager.revision, () => manager.plans);
  const plan = resolveCardPlan(plans, options, useCardPlanKey());
  if (!plan && size === 'large') return <MonthCalendarCard {...props} />;
  if (!plan) {
    const empty =
      plans.length > 0
        ? { text: '所选排班方案不可用', hint: '在组件设置中选择方案' }
        : { text: '暂无排班方案', hint: '在「排班」中创建方案' };
    return (
      <div className={styles.card}>
        <EmptyState icon={WorkHistoryOutlined} {...empty} />
      </div>
    );
  }
  const Layout = size === 'small' ? TwoDays : size === 'medium' ? SevenDays : WholeMonth;
  return (
    <div inert={!actions} className={styles.card}>
      <Layout {...props} plan={plan} />
    </div>
  );
}

function TwoDays({ plan, now, actions, cornerInset }: LayoutProps) {
  const today = now.date;
  const tomorrow = today.addDays(1);
  const { time } = plan.dayEntry(today);
  const shift = shiftText(plan, today);
  return (
    <Days plan={plan} className={styles.card}>
      <ButtonBase className={styles.two} aria-description="查看排班" onClick={() => actions?.open()}>
        <b className={styles.title} style={{ marginRight: cornerInset }}>
          {nameOf(plan)}
        </b>
        <span data-day={today.epochDay} className={styles.today} style={shiftStyle(plan, today)}>
          <span>{`今天 · ${monthDayText(today)}`}</span>
          <b className={shift.length > 4 ? `${styles.shift} ${styles.long}` : styles.shift}>{shift}</b>
          {time && <span>{time}</span>}
        </span>
        <span data-day={tomorrow.epochDay} className={styles.tomorrow} style={shiftStyle(plan, tomorrow)}>
          <span>明天</span>
          <b className={styles.shift}>{shiftText(plan, tomorrow)}</b>
        </span>
      </ButtonBase>
    </Days>
  );
}

function nameOf({ name }: ShiftPlan): string {
  return name.trim() || '排班';
}

function shiftText(plan: ShiftPlan, day: DateTime): string {
  const { state, name } = plan.dayEntry(day);
  return state === 'outside' ? '暂无班次' : name;
}

/** The colour of a day's shift. Days without one have no colour. */
function shiftStyle(plan: ShiftPlan, day: DateTime): CSSProperties | undefined {
  const { state, color } = plan.dayEntry(day);
  return state === 'shift' ? ({ '--shift': cssColor(color) } as CSSProperties) : undefined;
}

const week = [0, 1, 2, 3, 4, 5, 6];

function SevenDays(props: LayoutProps) {
  const { plan, now, cornerInset } = props;
  const lunarLabelOf = useLunarLabels(props);
  const today = now.date;
  const days = week.map(place => today.addDays(place));
  return (
    <Days plan={plan} className={styles.seven}>
      <header className={styles.head} style={{ paddingRight: cornerInset }}>
        <h3 className={styles.title}>{nameOf(plan)}</h3>
        <span>{`${monthDayText(today)}–${monthDayText(today.addDays(6))}`}</span>
      </header>
      {days.some(day => plan.covers(day)) ? (
        <ol className={styles.days}>
          {days.map(day => (
            <li
              key={day.epochDay}
              data-day={day.epochDay}
              aria-current={day.isSameDay(today) ? 'date' : undefined}
              aria-label={spokenDay(plan, day)}
            >
              <span>{day.isSameDay(today) ? '今天' : weekdayLabel(day.weekday, '周')}</span>
              <div className={styles.day}>
                <ShiftDay plan={plan} day={day} lunarLabel={lunarLabelOf(day)} />
              </div>
            </li>
          ))}
        </ol>
      ) : (
        <p className={styles.none}>未来 7 天暂无班次</p>
      )}
    </Days>
  );
}

/** All months have as many weeks, so that no day changes its height. */
const weekCount = 6;

function WholeMonth(props: LayoutProps) {
  const { plan, now, date, actions, cornerInset } = props;
  const settings = useService(appSettingsKey);
  const weekStart = useNotifier(settings.settingsChanges, () => settings.weekStart);
  const lunarLabelOf = useLunarLabels(props);
  const month = useRef<HTMLDivElement>(null);
  const today = now.date;
  const index = monthIndexSince1900(date);
  const select = (day: DateTime) => actions?.setDate(day);
  const pressKey = useDayKeys(month, { selected: date, weekStart, onSelect: select });
  const { firstDay } = monthGeometry(date, weekStart);
  const hasShifts = Array.from({ length: 7 * weekCount }, (_, place) => firstDay.addDays(place)).some(
    day => plan.dayEntry(day).state === 'shift',
  );
  return (
    <Days plan={plan} className={styles.whole}>
      <MonthHead
        title={hasShifts ? `${monthText(date)} · ${nameOf(plan)}` : monthText(date)}
        subject="排班"
        onStep={months => select(firstOfMonthSince1900(index + months))}
        onToday={index === monthIndexSince1900(today) ? null : () => select(today)}
        cornerInset={cornerInset}
      />
      <WeekdayHeader weekStart={weekStart} inset={0} />
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the days in it. */}
      <div ref={month} className={styles.month} onKeyDown={pressKey}>
        <DaysOfMonth
          {...{ index, today, weekStart, weekCount }}
          selected={date}
          onSelect={select}
          nameOf={day => spokenDay(plan, day)}
          drawDay={day => <ShiftDay plan={plan} day={day} lunarLabel={lunarLabelOf(day)} />}
        />
      </div>
    </Days>
  );
}

function spokenDay(plan: ShiftPlan, day: DateTime): string {
  return `${fullDayText(day)}，${plan.dayEntry(day).name}`;
}

/** The lunar days and festivals under the numbers, if the user wants to see them. */
function useLunarLabels({ options, now }: CardProps): (day: DateTime) => string | undefined {
  const labels = useService(dayLabelsKey);
  // The labels build new objects for all days when one may be called otherwise, so a single day tells of that.
  useNotifier(labels.changes, () => labels.forDate(now));
  return day => (options.lunar === false ? undefined : labels.forDate(day).label);
}

interface DaysProps extends ComponentProps<'div'> {
  readonly plan: ShiftPlan;
}

/** Days that show more of themselves under the pointer. */
function Days({ plan, ...props }: DaysProps) {
  const labels = useService(dayLabelsKey);
  return (
    <PartHints
      {...props}
      parts="[data-day]"
      hintOf={({ dataset }) => {
        const day = DateTime.ofEpochDay(Number(dataset.day));
        const { name, time, adjusted } = plan.dayEntry(day);
        const shift = [name, time].filter(Boolean).join(' ');
        return <DayHint info={labels.forDate(day)} first={[shift, adjusted ? '调整班次' : '']} />;
      }}
    />
  );
}
