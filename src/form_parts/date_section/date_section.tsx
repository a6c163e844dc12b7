/*
 * Draws the rows with which a form edits the dates of an item, from the all-day switch down to the
 * repeat. The state lives in the DateSectionState that is passed in: rows show values read from it
 * and send changes straight to its methods. DateSection alone listens to it here, through
 * useNotifier, and the components in this file below it read the same section as they are
 * rendered. Times chooses between one row for a moment and separate rows for a span, and the
 * chosen length decides whether the end can be edited or is just shown.
 */
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import LanguageOutlined from '@mui/icons-material/LanguageOutlined';
import LightModeOutlined from '@mui/icons-material/LightModeOutlined';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import ScheduleOutlined from '@mui/icons-material/ScheduleOutlined';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { clockText } from '../../calendar_core/days/date_texts.ts';
import { sheetRepeatLabel } from '../../events/texts/repeat_text.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ZoneRows } from '../../ui_common/pickers/time_zones/zone_rows.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { RowLabel } from '../fields/row_label.tsx';
import { showRepeatChooser } from '../repeat/show_repeat_chooser.tsx';
import { DailyRepeatCard } from './daily_repeat_card.tsx';
import { Chip, DateChip, TimeChip } from './date_chips.tsx';
import styles from './date_section.module.css';
import type { DateSectionState } from './date_section.ts';
import { showDateSheet } from './date_sheet.tsx';
import { durationPresets } from './durations.ts';
import { ReminderRow } from './reminder_row.tsx';
import { sheetDateText } from './sheet_date_text.ts';

/**
 * Left out, canRepeat counts as true, while smartSkipEnabled stays undefined and goes on like that
 * to the repeat chooser and the daily card.
 */
export interface DateSectionProps {
  readonly section: DateSectionState;
  /** Whether the item can repeat. Not in calendars that cannot be changed. */
  readonly canRepeat?: boolean;
  /**
   * Whether a repeat can leave out days by the holidays. Not in outside calendars, which know nothing of statutory
   * days.
   */
  readonly smartSkipEnabled?: boolean;
  /** Rows that belong to the repeat. */
  readonly children?: ReactNode;
}

/**
 * The rows about the date of an event or a todo, for a `SettingsGroup`. An event shows its `ReminderRow` elsewhere, where it
 * stays in sight.
 */
export function DateSection({ section, canRepeat = true, smartSkipEnabled, children }: DateSectionProps) {
  const { allDay, recurrence } = useNotifier(section, () => section.dates);
  const presenter = useService(presenterKey);
  const { dates, hasZones, isTodo } = section;

  async function chooseRepeat() {
    const chosen = await showRepeatChooser(presenter, {
      rule: recurrence,
      start: dates.start,
      isLunar: section.isLunar,
      smartSkipEnabled,
    });
    // The rule comes wrapped in an object, so ending the chooser without a choice leaves the
    // present rule alone, whatever the rule itself may be.
    if (chosen) section.takeRule(chosen.rule);
  }

  // The hooks above must run before this return, because React needs the same hooks in the same
  // order on each render, also when the date comes or goes.
  if (!section.hasDate) return null;
  // All-day dates hide the zone switch and the zone rows together. An item that cannot repeat
  // keeps its repeat row, disabled but with its label, and loses the daily card. The children
  // appear only while a rule is set.
  return (
    <>
      <SettingsSwitchRow
        fieldIcon={<LightModeOutlined />}
        title="全天"
        value={allDay}
        onChange={value => section.setAllDay(value)}
      />
      {!allDay && (
        <SettingsSwitchRow
          fieldIcon={<LanguageOutlined />}
          title="时区"
          value={hasZones}
          onChange={value => section.setZonesShown(value)}
        />
      )}
      {!allDay && hasZones && (
        <ZoneRows
          value={dates}
          hasOneTime={section.isMoment}
          onChange={times => section.changeZones(times)}
        />
      )}
      <Times section={section} />
      {canRepeat && <DailyRepeatCard section={section} smartSkipEnabled={smartSkipEnabled} />}
      <SettingsRow
        fieldIcon={<RepeatRounded />}
        title="重复"
        trailing={sheetRepeatLabel(recurrence, dates)}
        disabled={!canRepeat}
        onClick={chooseRepeat}
      />
      {recurrence && children}
      {isTodo && (
        <>
          <ReminderRow section={section} />
          <div className={styles.clear}>
            <Button color="error" size="small" onClick={() => section.clear()}>
              清空日期
            </Button>
          </div>
        </>
      )}
    </>
  );
}

interface TimesProps {
  readonly section: DateSectionState;
}

/** The rows from start to end, with a line that leads through them. */
function Times({ section }: TimesProps) {
  const { allDay } = section.dates;
  // A moment gets no end row. Its length control stands beside the start, and its semantic label
  // speaks of adding a duration.
  if (section.isMoment) {
    return (
      <div className={styles.times}>
        <TimeRow label={<RowLabel icon={<ScheduleOutlined />}>时间</RowLabel>}>
          <Length section={section} />
          <Start section={section} />
        </TimeRow>
      </div>
    );
  }
  // With times, the length row stands between start and end, the line class is added and the
  // labels are plain text. All-day dates have two rows, marked by icons instead.
  return (
    <div className={`${styles.times} ${allDay ? '' : styles.line}`}>
      <TimeRow label={allDay ? <RowLabel icon={<CalendarTodayOutlined />}>开始</RowLabel> : '开始'}>
        <Start section={section} />
      </TimeRow>
      {!allDay && (
        <TimeRow label="持续">
          <Length section={section} />
        </TimeRow>
      )}
      <TimeRow label={allDay ? <RowLabel icon={<FlagOutlined />}>结束</RowLabel> : '结束'}>
        <End section={section} />
      </TimeRow>
    </div>
  );
}

interface TimeRowProps {
  readonly label: ReactNode;
  readonly children: ReactNode;
}

function TimeRow({ label, children }: TimeRowProps) {
  return (
    <div className={styles.row}>
      {label}
      <span className={styles.values}>{children}</span>
    </div>
  );
}

/**
 * The section supplies the preset keys on offer, and the imported table of the same name gives the
 * label for each. A key without an entry there would throw when its label is read.
 */
function Length({ section }: TimesProps) {
  const { durationPreset, durationText, isMoment } = section;
  const entries = section.durationPresets.map(value => ({
    value,
    label: durationPresets[value].label,
    selected: value === durationPreset,
  }));
  return (
    <DropdownField
      label={durationText}
      semanticLabel={isMoment ? '添加时长' : `持续，${durationText}`}
      choices={[{ entries }]}
      height={30}
      onChange={preset => section.chooseDuration(preset)}
    />
  );
}

function Start({ section }: TimesProps) {
  const presenter = useService(presenterKey);
  const { start, allDay } = section.dates;
  if (!start) return null;

  async function pickDay(anchor: Anchor) {
    // canClear is not passed, so the sheet shows no button to remove the date. The check below
    // covers a dismissed sheet as well as a result whose day is null, which the type permits.
    const chosen = await showDateSheet(presenter, { date: start, anchor });
    if (chosen?.day) section.setDay(chosen.day);
  }

  return (
    <>
      <Chip isSoft text="快捷日期" onClick={pickDay} />
      <span className={styles.pair}>
        <DateChip
          name="开始日期"
          value={start}
          isLunar={section.isLunar}
          onChange={date => section.setStartDate(date)}
        />
        {!allDay && <TimeChip name="开始时间" value={start} onChange={time => section.setStartTime(time)} />}
      </span>
    </>
  );
}

/**
 * A timed span gets an editable end only under the 'custom' preset, so the choice made in Length
 * is what switches this between chips and plain text.
 */
function End({ section }: TimesProps) {
  const { today } = useService(deviceKey).clock;
  const { isLunar } = section;
  const { start, end, allDay } = section.dates;
  if (!start || !end) return null;
  // Otherwise the end follows from the length.
  if (allDay || section.durationPreset === 'custom') {
    return (
      <span className={styles.pair}>
        <DateChip name="结束日期" value={end} isLunar={isLunar} onChange={date => section.setEndDate(date)} />
        {!allDay && <TimeChip name="结束时间" value={end} onChange={time => section.setEndTime(time)} />}
      </span>
    );
  }
  // The day is named only when the end falls on another one: 23:30 to 00:30 shows a date before
  // the time, 13:00 to 14:00 the time alone.
  const day = end.isSameDay(start) ? '' : sheetDateText(end, { currentYear: today.year, isLunar });
  return <span className={styles.end}>{`${day}  ${clockText(end)}`}</span>;
}
