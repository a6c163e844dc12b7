import EventAvailableOutlined from '@mui/icons-material/EventAvailableOutlined';
import LuggageOutlined from '@mui/icons-material/LuggageOutlined';
import WarningAmberRounded from '@mui/icons-material/WarningAmberRounded';
import { useMemo } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { weekdayHeaderLabels } from '../../calendar_core/days/weeks.ts';
import { dayCellMetrics } from '../../month_grid/cell/day_cell_metrics.ts';
import { monthHeaderHeight, monthPageDays } from '../../month_grid/grid/month_layout.ts';
import { MonthPage } from '../../month_grid/grid/month_page.tsx';
import { ChoiceChipGroup } from '../../ui_common/rows/choice_chip_group.tsx';
import { useRoom } from '../../ui_common/split/use_room.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import { formatLeaveDates, formatLeaveRange } from './leave_guide.ts';
import styles from './leave_plan_card.module.css';
import { dayFontSizes, LeavePlanCardState } from './leave_plan_card.ts';
import type { LeavePlan, LeavePlanData } from './leave_plan_data.ts';

interface LeavePlanCardProps {
  readonly plan: LeavePlanData;
}

/** How to make the most of a holiday: the ways to take leave, and the days of the chosen one in their month. */
export function LeavePlanCard({ plan }: LeavePlanCardProps) {
  const state = useViewState(LeavePlanCardState, { plan });
  const { holidayName, holidayStart, holidayEnd, holidayDays, plans, makeupWorkdays } = plan;
  return (
    <article className={styles.card}>
      <header className={styles.header}>
        <span className={styles.tile}>
          <LuggageOutlined />
        </span>
        <h3>{holidayName}拼假攻略</h3>
        <small>AI整理</small>
      </header>
      <p className={styles.strip}>
        <EventAvailableOutlined />
        官方假期：{formatLeaveRange(holidayStart, holidayEnd)} · {holidayDays}天
      </p>
      {plans.length > 0 && (
        <section className={styles.plans}>
          <h4>选择方案</h4>
          {plans.length > 1 && (
            <ChoiceChipGroup
              label="选择方案"
              items={plans.map(({ leaveDays, totalDays }, id) => ({
                id,
                label: `请${leaveDays}天 · 连休${totalDays}天`,
              }))}
              value={state.selectedPlanIndex}
              onChange={index => state.select(index)}
            />
          )}
        </section>
      )}
      <PlanDetails plan={state.selectedPlan} />
      <PlanMonth state={state} />
      {makeupWorkdays.length > 0 && (
        <p className={`${styles.strip} ${styles.warning}`}>
          <WarningAmberRounded />
          调休上班提醒：{formatLeaveDates(makeupWorkdays)}
        </p>
      )}
    </article>
  );
}

function PlanDetails({ plan }: { readonly plan: LeavePlan | null }) {
  if (!plan) {
    return <p className={styles.muted}>这次假期前后没有更划算的连休方案，可以按官方安排休息。</p>;
  }
  const { leaveDays, totalDays, extraFreeDays, start, end, leaveDates } = plan;
  return (
    <div className={styles.details}>
      <strong>
        请假 {leaveDays} 天，连休 {totalDays} 天
      </strong>
      <p className={styles.gain}>
        多出 {extraFreeDays} 天免费假 · {formatLeaveRange(start, end)}
      </p>
      <p className={styles.muted}>请假日期：{formatLeaveDates(leaveDates)}</p>
    </div>
  );
}

function PlanMonth({ state }: { readonly state: LeavePlanCardState }) {
  const settings = useService(appSettingsKey);
  useNotifier(settings.calendarDisplayRevision);
  const text = useTextMeasure();
  const [{ width }, room] = useRoom();
  const { monthOptions, range } = state;
  const month = useMemo(() => range.start.with({ day: 1 }), [range]);
  const { stackedHeaderHeight } = dayCellMetrics(
    { ...dayFontSizes, calendarFontWeightIndex: settings.calendarFontWeightIndex },
    text,
  );
  const { rowCount } = monthPageDays(month, settings, monthOptions);
  const headerHeight = monthHeaderHeight(settings, monthOptions);
  const height = headerHeight + rowCount * Math.max(56, stackedHeaderHeight + 14);
  return (
    <section className={styles.month}>
      <h4>{state.monthTitle}</h4>
      <div className={styles.weekdays} aria-hidden>
        {weekdayHeaderLabels(settings.weekStart).map(label => (
          <span key={label} className={'六日'.includes(label) ? styles.restDay : undefined}>
            {label}
          </span>
        ))}
      </div>
      {/* The grid leaves room for a title, which stands above the weekdays here. */}
      <div ref={room} style={{ height, marginTop: -headerHeight }}>
        {width > 0 && <MonthPage {...{ month, width, height }} options={monthOptions} />}
      </div>
    </section>
  );
}
