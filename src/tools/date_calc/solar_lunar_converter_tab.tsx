/*
 * Shows one date in the solar and the lunar calendar side by side. The mode holds the date and the
 * kind of input, and both cards are worked out from that date at each render, so they cannot
 * disagree. Switching the input calendar changes only how the field shows and takes the date, not
 * the results. A picked date goes through setDate, which may refuse it and leave everything as it
 * was.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import DarkModeOutlined from '@mui/icons-material/DarkModeOutlined';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import { type ReactNode, useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import { dateText, fullDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarYear, lunarMonthOf } from '../../calendar_core/lunar/lunar_year.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { lunarOfCalcDate } from './calc_dates.ts';
import {
  CalcAction,
  CalcCard,
  CalcCardList,
  CalcDivider,
  CalcHeader,
  ResponsivePair,
} from './controls/calc_cards.tsx';
import { CalcDateField } from './controls/calc_date_field.tsx';
import { type ChipTone, ToneChips } from './controls/tone_chips.tsx';
import { lunarFullText } from './date_texts.ts';
import { openInCalendar } from './open_in_calendar.ts';
import texts from './result_texts.module.css';
import { SolarLunarConverterMode } from './solar_lunar_converter_mode.ts';

/**
 * The values are those of the lunarInput flag, so true selects the lunar field.
 */
const calendars = [
  { value: false, label: '公历' },
  { value: true, label: '农历' },
];

export function SolarLunarConverterTab() {
  const services = useContext(ServicesContext);
  const mode = useViewState(SolarLunarConverterMode, { services });
  const { date, lunarInput } = mode;
  // Both cards copy through this, each with a text of its own.
  const copy = (text: string) => copyTextWithToast(services, text, mode);
  return (
    <CalcCardList>
      <CalcCard>
        <CalcHeader title="换算日期">
          <SegmentedButtonGroup
            label="日期类型"
            value={lunarInput}
            options={calendars}
            onChange={isLunar => mode.setLunarInput(isLunar)}
            minSegmentWidth={64}
          />
        </CalcHeader>
        <CalcDateField
          label="换算日期"
          value={date}
          showLunar={lunarInput}
          allowLunar={lunarInput}
          onChange={picked => mode.setDate(picked)}
        />
        <p className={texts.note}>
          {lunarInput ? '点击日期选择农历，支持设置闰月' : '点击日期选择公历，可切换为农历输入'}
        </p>
      </CalcCard>
      <CalcHeader title="换算结果">
        <CalcAction
          label="在日历中查看"
          icon={<CalendarMonthOutlined />}
          onClick={() => openInCalendar(services, date)}
        />
      </CalcHeader>
      <ResponsivePair breakpoint={520}>
        <CalcResultCard
          title="公历"
          icon={<WbSunnyOutlined />}
          main={dateText(date)}
          second={weekdayLabel(date.weekday, '星期')}
          chips={solarChips(date)}
          onCopy={() => copy(fullDayText(date))}
        />
        <LunarCard date={date} onCopy={() => copy(lunarFullText(date))} />
      </ResponsivePair>
    </CalcCardList>
  );
}

/**
 * Expects a date of the solar calendar and describes its place in the year, the year and the
 * month, in that order.
 */
function solarChips(date: DateTime): Chips {
  const { year, month } = date;
  // The difference from January 1 is 0 on that day itself, so 1 is added: February 1 is 31 days
  // later and thus day 32.
  const dayOfYear = date.daysSince(date.with({ month: 1, day: 1 })) + 1;
  return [
    [`第 ${dayOfYear} 天`, 'blue'],
    [daysInMonth(year, 2) === 29 ? '闰年' : '平年', 'amber'],
    [`本月 ${daysInMonth(year, month)} 天`, 'teal'],
  ];
}

interface LunarCardProps {
  readonly date: DateTime;
  readonly onCopy: () => void;
}

/**
 * The lunar year must come from the converted date, because it begins later than the solar one:
 * 2025-01-01 still belongs to lunar 2024. Taking the year of the date would show the wrong leap
 * month for the first weeks of a year.
 */
function LunarCard({ date, onCopy }: LunarCardProps) {
  const lunar = lunarOfCalcDate(date);
  // setDate refuses dates without a lunar form, but the day the state begins with is not checked
  // there, so the card has to cope with one.
  if (!lunar) return <CalcCard>农历换算支持 1900年1月31日—2100年12月31日</CalcCard>;
  const { year, month, monthDayText } = lunar;
  // Undefined if there is no data for the year, which the chip below then words like a year
  // without a leap month.
  const leapMonth = LunarYear.forYear(year)?.leapMonth;
  return (
    <CalcResultCard
      title="农历"
      icon={<DarkModeOutlined />}
      main={monthDayText}
      second={`农历 ${year} 年`}
      chips={[
        [`本月 ${lunarMonthOf(year, month)?.dayCount} 天`, 'teal'],
        [leapMonth ? `本年闰 ${leapMonth} 月` : '本年无闰月', 'purple'],
      ]}
      onCopy={onCopy}
    />
  );
}

/**
 * The text comes first and its tone second.
 */
type Chips = readonly (readonly [text: string, tone: ChipTone])[];

interface CalcResultCardProps {
  readonly title: string;
  readonly icon: ReactNode;
  readonly main: string;
  readonly second: string;
  readonly chips: Chips;
  /**
   * The caller decides what is copied, since it differs from what is shown: the lunar card splits
   * the month and day from the year, while its copied text joins them as in 农历2025年闰六月初一.
   */
  readonly onCopy: () => void;
}

/**
 * The title also goes into the label of the copy button, which tells the two buttons apart: 复制公历日期
 * and 复制农历日期.
 */
function CalcResultCard({ title, icon, main, second, chips, onCopy }: CalcResultCardProps) {
  return (
    <CalcCard>
      <CalcHeader title={title} icon={icon}>
        <CalcAction label={`复制${title}日期`} icon={<ContentCopyRounded />} onClick={onCopy} />
      </CalcHeader>
      <div>
        <p className={texts.date}>{main}</p>
        <p className={texts.note}>{second}</p>
      </div>
      <CalcDivider />
      <ToneChips chips={chips} />
    </CalcCard>
  );
}
