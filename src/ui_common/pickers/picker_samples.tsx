/*
 * Builds a page for trying out the pickers by hand. Each entry of `openers` opens one picker with
 * fixed values, and `OpenerButtons` reports the outcome through `onAnswer` to the status line.
 * Below stand two controls that belong in forms; they keep their values in their own state, apart
 * from that answer.
 */
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { ZonedSpan } from '../../calendar_core/recurrence/repeating_item.ts';
import { OpenerButtons, type Openers } from '../gallery/opener_buttons.tsx';
import { SettingsGroup } from '../rows/settings_group.tsx';
import { showDropdownDatePicker } from './dates/show_dropdown_date_picker.tsx';
import styles from './picker_samples.module.css';
import { SmartSkipSwitch } from './smart_skip_switch.tsx';
import { showTimeZonePicker } from './time_zones/show_time_zone_picker.tsx';
import { ZoneRows } from './time_zones/zone_rows.tsx';
import { showHourMinuteWheelSheet } from './times/hour_minute_wheel_sheet.tsx';
import { showTimeDialPicker } from './times/show_time_dial_picker.tsx';

const solarDate: PickedDate = { year: 2025, month: 10, day: 21, isLunar: false, isLeapMonth: false };
/**
 * This leap month has 29 days, so the picker opens on the 29th: a day that the month lacks is
 * lowered to its last one.
 */
const leapMonth: PickedDate = { year: 2025, month: 6, day: 30, isLunar: true, isLeapMonth: true };

const openers: Openers = {
  日期: presenter => showDropdownDatePicker(presenter, { initialDate: solarDate }),
  公历与农历: presenter => showDropdownDatePicker(presenter, { initialDate: leapMonth, dateType: 'all' }),
  // Year 0 stands for no year. The picker calculates with a leap year meanwhile and gives year 0
  // back.
  月和日: presenter =>
    showDropdownDatePicker(presenter, {
      initialDate: { ...solarDate, year: 0 },
      dateType: 'all',
      formatType: 'md',
    }),
  // The only opener that passes its button on to the picker.
  时间: (presenter, button) => showTimeDialPicker(presenter, new ClockTime(9, 30), button),
  时和分: presenter => showHourMinuteWheelSheet(presenter, new ClockTime(21, 5)),
  // In July New York has daylight saving time, so the reference time decides which offset applies.
  时区: presenter =>
    showTimeZonePicker(presenter, {
      title: '选择开始时区',
      value: 'America/New_York',
      systemZone: 'Asia/Shanghai',
      referenceTime: DateTime.utc(2027, 7, 1),
    }),
};

/**
 * Ends earlier than it starts by the clock on the wall, yet lasts 12 hours: 13:00 in Shanghai is
 * 05:00 UTC, and 09:00 in Los Angeles is 17:00 UTC. Times must therefore be compared with their
 * zones.
 */
const flight: ZonedSpan = {
  start: DateTime.wall(2027, 3, 3, 13),
  startTimezone: 'Asia/Shanghai',
  startTimezoneDefinition: null,
  end: DateTime.wall(2027, 3, 3, 9),
  endTimezone: 'America/Los_Angeles',
  endTimezoneDefinition: null,
  allDay: false,
};

/** The controls that stand in forms. */
function FormSamples() {
  // `ZoneRows` reports only what changes, so its answer is spread over the old span.
  const [span, setSpan] = useState(flight);
  const [rule, setRule] = useState(new RecurrenceRule({ frequency: 'weekly' }));
  return (
    <>
      <SettingsGroup title={`${showTime(span.start)} - ${showTime(span.end)}`}>
        <ZoneRows value={span} onChange={times => setSpan({ ...span, ...times })} />
      </SettingsGroup>
      <SettingsGroup>
        <SmartSkipSwitch rule={rule} isWorkdayRule onChange={setRule} />
      </SettingsGroup>
    </>
  );
}

/**
 * Cuts month, day, hour and minute out of the ISO text: 2027-03-03T13:00 becomes 03-03 13:00. A
 * missing time gives an empty text.
 */
const showTime = (time: DateTime | null) => time?.toIso().slice(5, 16).replace('T', ' ') ?? '';

/** All pickers, one of them open from the start. */
export function PickerSamples({ opened }: { readonly opened?: string }) {
  const [answer, setAnswer] = useState('还没有选择');
  return (
    <main className={styles.page}>
      <Typography variant="h1">选择器</Typography>
      <OpenerButtons openers={openers} opened={opened} onAnswer={setAnswer} />
      <p role="status">{answer}</p>
      <FormSamples />
    </main>
  );
}
