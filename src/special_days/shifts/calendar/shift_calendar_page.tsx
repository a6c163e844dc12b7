/*
 * Draws the months of one shift plan, with a picker for the plan above and the details of the
 * selected day below. The parts share one ShiftCalendarState, which holds the chosen plan, month
 * and day: presses go to it, and its updates draw the page again. The plan itself is changed
 * elsewhere, in the editor for the whole plan or through changeDayShift for a single day. Such a
 * change comes back through the state, which listens to the revision of the plan store.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import EditOutlined from '@mui/icons-material/EditOutlined';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { dottedDateText, monthDayText } from '../../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { PagedMonth } from '../../../month_grid/small/paged_month.tsx';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { cssColor } from '../../../ui_common/look/color.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { DropdownField } from '../../../ui_common/segments/dropdown_field.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { changeDayShift } from '../day/open_day_shift_sheet.tsx';
import { differentKinds } from '../plan/shift_kind.ts';
import type { ShiftPlan } from '../plan/shift_plan.ts';
import { openShiftPlanEditor, type ShiftCalendarOptions } from '../shift_pages.ts';
import { ShiftCalendarState } from './shift_calendar.ts';
import styles from './shift_calendar_page.module.css';
import { type DayOfPlan, ShiftDay } from './shift_day.tsx';

/** 排班日历: the months of a plan, with the shift of each day. */
export function ShiftCalendarPage({ input }: { readonly input: ShiftCalendarOptions }) {
  const services = useContext(ServicesContext);
  const calendar = useViewState(ShiftCalendarState, { services, options: input });
  const { plan, selectedDay } = calendar;
  // The state falls back from the chosen plan to the active one and then to the first of the list,
  // so this is reached only when none of them exists.
  if (!plan) {
    return (
      <EmptyState
        icon={CalendarMonthOutlined}
        text="还没有排班方案"
        hint="创建排班方案后，就能在这里查看每天的班次。"
        action={{ label: '新建排班', run: () => openShiftPlanEditor(services) }}
      />
    );
  }
  // The picker marks the plan that is in fact shown, which may be a fallback and not the id picked
  // last. In the range, a missing start or end becomes an empty text beside the dash, because join
  // writes null and undefined as nothing. Days of the neighbouring months get no ShiftDay.
  return (
    <div className={styles.page}>
      <section className={`${styles.card} ${styles.plan}`} aria-label="排班方案">
        <DropdownField
          label={plan.name}
          semanticLabel={`排班方案，${plan.name}`}
          choices={[
            {
              entries: calendar.plans.map(({ id, name }) => ({
                value: id,
                label: name,
                selected: id === plan.id,
              })),
            },
          ]}
          onChange={id => calendar.selectPlan(id)}
          height={44}
          fontSize={16}
          maxLines={2}
        />
        <CvAppBarActionButton
          icon={<EditOutlined />}
          tooltip="编辑方案"
          size={44}
          onClick={() => openShiftPlanEditor(services, plan)}
        />
        <p className={styles.range}>
          {[plan.start, plan.end].map(day => day && dottedDateText(day)).join(' — ')}
        </p>
      </section>
      <section className={`${styles.card} ${styles.calendar}`} aria-label="班次">
        <div className={hasLongNames(plan) ? `${styles.month} ${styles.withLongNames}` : styles.month}>
          <PagedMonth
            index={calendar.monthIndex}
            onIndexChange={index => calendar.showMonth(index)}
            selected={selectedDay}
            onSelect={day => calendar.selectDay(day)}
            today={calendar.today}
            weekStart={calendar.weekStart}
            rowHeight="var(--shift-row)"
            nameOf={day => calendar.nameOf(plan, day)}
            drawDay={(day, isInMonth) => isInMonth && <ShiftDay plan={plan} day={day} />}
          />
        </div>
        <Legend plan={plan} />
      </section>
      <ChosenShift plan={plan} day={selectedDay} />
    </div>
  );
}

/**
 * Names the colours used in the month. The kinds pass through differentKinds, as in the chooser,
 * and those with skip are left out.
 */
function Legend({ plan }: { readonly plan: ShiftPlan }) {
  return (
    <ul className={styles.legend}>
      {differentKinds(plan.workList)
        .filter(({ skip }) => !skip)
        .map(({ id, name, color }) => (
          <li key={id}>
            <span style={{ background: cssColor(color) }} />
            {name}
          </li>
        ))}
    </ul>
  );
}

/**
 * Tells the shift of the selected day in a live region, so a screen reader speaks it when another
 * day is selected. The button appears under the same two conditions that changeDayShift checks, so
 * a press on it does not normally end in a refusal. No createEvent is passed, and the chooser
 * therefore does not offer 新建日程 here.
 */
function ChosenShift({ plan, day }: DayOfPlan) {
  const services = useContext(ServicesContext);
  const { name, time, adjusted } = plan.dayEntry(day);
  return (
    <section className={`${styles.card} ${styles.chosen}`} aria-live="polite">
      {plan.covers(day) && plan.workList.length > 0 && (
        <Button
          className={styles.change ?? ''}
          onClick={({ currentTarget: anchor }) => changeDayShift(services, plan, { day, anchor })}
        >
          调班
        </Button>
      )}
      <p>{`${monthDayText(day)} · ${weekdayLabel(day.weekday, '星期')}`}</p>
      <h2>{name}</h2>
      {time && <p>{time}</p>}
      {adjusted && <p>自定义班次</p>}
    </section>
  );
}

/**
 * Uses the same limit as ShiftDay: 大夜班 with three characters is not long, 行政白班 with four is. It
 * looks at the whole work list, so one long name changes the class of the month even when no day
 * in view has that kind.
 */
function hasLongNames({ workList }: ShiftPlan): boolean {
  return workList.some(({ name }) => name.length > 3);
}
