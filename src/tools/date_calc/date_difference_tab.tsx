/*
 * Renders the tab for the distance between two days as three cards: the range with its shortcuts,
 * the distance in several units, and the split into workdays and days off. The controls call
 * methods of a `DateDifferenceMode`, and every figure shown is read from it, so the cards agree
 * with each other. The workday rule is the exception: it comes from the parent, and choosing
 * another one goes back there before it reaches the mode as a new prop.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import DateRangeOutlined from '@mui/icons-material/DateRangeOutlined';
import SwapHorizRounded from '@mui/icons-material/SwapHorizRounded';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import WorkOutlineRounded from '@mui/icons-material/WorkOutlineRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import {
  CalcAction,
  CalcCard,
  CalcCardList,
  CalcDivider,
  CalcHeader,
  ResponsivePair,
} from './controls/calc_cards.tsx';
import { CaptionedDateField } from './controls/calc_date_field.tsx';
import { CalcDropdown, WorkdayRuleSelector } from './controls/calc_dropdown.tsx';
import { MetricTile } from './controls/metric_tile.tsx';
import { ToneChips } from './controls/tone_chips.tsx';
import { countBases } from './count_days.ts';
import { DateDifferenceMode } from './date_difference_mode.ts';
import { openInCalendar } from './open_in_calendar.ts';
import styles from './result_texts.module.css';
import { unpublishedNote, type WorkdayRules } from './workday_rules.ts';

/**
 * The dropdown takes plain texts by key, while `countBases` also holds which ends count. The order
 * here is the order of the menu, and the keys must stay those of `CountBasis`, because a chosen
 * key becomes the basis of the range.
 */
const basisLabels = {
  both: countBases.both.label,
  excludeStart: countBases.excludeStart.label,
  excludeEnd: countBases.excludeEnd.label,
  neither: countBases.neither.label,
};

/**
 * What a tab needs to tell workdays by rules that it does not own.
 */
export interface WorkdayTabProps {
  readonly rules: WorkdayRules;
  /**
   * Takes true for the rule with statutory days and false for plain weekdays. The tab keeps no
   * copy of the choice, so the selector shows the new rule once `rules` has changed.
   */
  readonly onRuleChange: (adjusted: boolean) => void;
}

export function DateDifferenceTab({ rules, onRuleChange }: WorkdayTabProps) {
  const services = useContext(ServicesContext);
  // The rules are part of the input, so that a new rules object leads to a recount through
  // `propsChanged` while the chosen range stays.
  const mode = useViewState(DateDifferenceMode, { services, rules });
  // `distance` ignores the basis and `counts` follows it, so the second card can show 30 days
  // while the third speaks of 31.
  const { range, distance, counts, isReversed } = mode;
  // The distance is absolute and hides the order of the days, so the note tells of a reversed
  // range. For a single day the note explains the distance of 0, although the counts have 1 day if
  // both ends count and 0 with any other basis. An empty note is not rendered.
  const note = distance === 0 ? '起止为同一天' : isReversed ? '结束日早于起始日' : '';
  return (
    <CalcCardList>
      <CalcCard>
        <CalcHeader title="日期范围">
          <CalcAction label="交换日期" icon={<SwapHorizRounded />} onClick={() => mode.swap()} />
        </CalcHeader>
        <ResponsivePair breakpoint={300}>
          <CaptionedDateField label="起始日" value={range.start} onChange={start => mode.change({ start })} />
          <CaptionedDateField label="结束日" value={range.end} onChange={end => mode.change({ end })} />
        </ResponsivePair>
        <div className={styles.ranges}>
          <Button variant="outlined" onClick={() => mode.showMonth()}>
            本月
          </Button>
          <Button variant="outlined" onClick={() => mode.showYear()}>
            今年
          </Button>
          <Button variant="outlined" onClick={() => mode.showLast30Days()}>
            近30天
          </Button>
        </div>
      </CalcCard>
      <CalcCard highlighted>
        <CalcHeader title="计算结果">
          <CalcAction label="复制结果" icon={<ContentCopyRounded />} onClick={() => mode.copy()} />
          <CalcAction
            label="在日历中查看结束日"
            icon={<CalendarMonthOutlined />}
            onClick={() => openInCalendar(services, range.end)}
          />
        </CalcHeader>
        <ResponsivePair breakpoint={260}>
          <MetricTile label={isReversed ? '反向相隔' : '相隔天数'} value={distance} unit="天" emphasised />
          <MetricTile label="折合周数" value={mode.weeksText} />
        </ResponsivePair>
        <p className={styles.line}>
          <DateRangeOutlined />
          {`日历跨度 ${mode.spanText}`}
        </p>
        {note && <p className={styles.note}>{note}</p>}
      </CalcCard>
      <CalcCard>
        <CalcHeader title="工作与休息" />
        <CalcDropdown
          label="统计口径"
          value={range.basis}
          options={basisLabels}
          onChange={basis => mode.change({ basis })}
        />
        <ResponsivePair breakpoint={260}>
          <MetricTile label="工作日" icon={<WorkOutlineRounded />} value={counts.workdays} unit="天" />
          <MetricTile label="休息日" icon={<WbSunnyOutlined />} value={mode.restDays} unit="天" />
        </ResponsivePair>
        <ToneChips
          inColumns
          chips={[
            [`统计 ${counts.totalDays} 天`, 'blue'],
            [`周末 ${counts.weekendDays} 天`, 'teal'],
            [`放假 ${counts.holidayDays} 天`, 'amber'],
            [`补班 ${counts.makeupDays} 天`, 'purple'],
          ]}
        />
        {counts.isUnpublished && <p className={styles.note}>{unpublishedNote}</p>}
        <CalcDivider />
        <WorkdayRuleSelector rules={rules} onChange={onRuleChange} />
      </CalcCard>
    </CalcCardList>
  );
}
