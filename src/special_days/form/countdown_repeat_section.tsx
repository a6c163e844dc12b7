/*
 * Draws the controls for a countdown's repeat from form.fields.repeat and hands edits back through
 * form.chooseRepeat and form.changeRepeat, keeping no state of its own. The kind of repeat decides
 * what else is shown: single, or null for a rule that cannot be shown, hides the rest, while the
 * other kinds add the interval, the weekly or monthly days and the end. A lunar date limits the
 * monthly part to days by date and makes the end date come from a different picker.
 */
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import Button from '@mui/material/Button';
import Collapse from '@mui/material/Collapse';
import RadioGroup from '@mui/material/RadioGroup';
import { deviceKey } from '../../app_state/device_services.ts';
import { Weekday } from '../../app_state/enumerations.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { lunarDayName } from '../../calendar_core/lunar/lunar_texts.ts';
import { toPickedDate, toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { ChoiceField } from '../../form_parts/choice_field.tsx';
import { FieldPart } from '../../form_parts/fields/field_part.tsx';
import { RepeatNumberStepper } from '../../form_parts/repeat/repeat_number_stepper.tsx';
import { ToggleGrid } from '../../form_parts/repeat/toggle_grid.tsx';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { showDropdownDatePicker } from '../../ui_common/pickers/dates/show_dropdown_date_picker.tsx';
import { ChoiceChipGroup } from '../../ui_common/rows/choice_chip_group.tsx';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { SpecialRepeatChoice } from './countdown_repeat.ts';
import styles from './countdown_repeat_section.module.css';
import { untilDateLabel } from './special_date_captions.ts';
import type { SpecialDayFormState } from './special_day_form.ts';
import { specialDayAccentColor } from './special_day_kind.ts';

interface PartProps {
  readonly form: SpecialDayFormState;
}

const color = cssColor(specialDayAccentColor('countdown'));
/**
 * The ids are the values of CountdownRepeat.choice. Null has no entry here, so a rule that the
 * form cannot show leaves the chips without a match until the user picks one.
 */
const choices: readonly { readonly id: SpecialRepeatChoice; readonly label: string }[] = [
  { id: 'single', label: '单次' },
  { id: 'weekly', label: '每周' },
  { id: 'monthly', label: '每月' },
  { id: 'yearly', label: '每年' },
];
/**
 * Has a key for each choice so that units[choice] type-checks. The single entry is not read,
 * because the interval row is drawn only for repeating kinds.
 */
const units = { single: '', weekly: '周', monthly: '个月', yearly: '年' };
/**
 * weekdayLabel is called with numbers from 1, while the index in Weekday.values starts at 0, hence
 * the shift by one.
 */
const weekdays = Weekday.values.map((value, index) => ({ value, label: weekdayLabel(index + 1) }));
const longWeekdays = weekdays.map(({ value, label }) => ({ value, label: `星期${label}` }));
const monthlyKinds = [
  { value: true, label: '按日期' },
  { value: false, label: '按星期' },
];
/**
 * -1 is the value that CountdownRepeat uses for the last day of a month. It differs from 31, since
 * the last day may also be the 28th, 29th or 30th.
 */
const solarDays = [
  ...Array.from({ length: 31 }, (_, index) => ({ value: index + 1, label: String(index + 1) })),
  { value: -1, label: '最后一天' },
];
/**
 * A lunar month has at most 30 days, so the grid stops there. It has no cell for -1 or 31, and a
 * rule with such a day shows no chosen cell for it.
 */
const lunarDays = Array.from({ length: 30 }, (_, index) => ({
  value: index + 1,
  label: lunarDayName(index + 1),
}));

/** The part of the form that says how a countdown repeats. */
export function CountdownRepeatSection({ form }: PartProps) {
  // weeklyDays can hold several days when the rule came from elsewhere, and the grid then marks
  // them all. A tap in the grid replaces the whole list with the tapped day: from Monday and
  // Wednesday, tapping Friday leaves Friday alone.
  const { choice, interval, weeklyDays } = form.fields.repeat;
  return (
    <SettingsGroup>
      <FieldPart icon={<RepeatRounded />} label="重复规则">
        <ChoiceChipGroup
          label="重复规则"
          items={choices.map(item => ({ ...item, color }))}
          value={choice}
          onChange={id => form.chooseRepeat(id)}
        />
      </FieldPart>
      {choice !== null && choice !== 'single' && (
        <>
          <SettingsRow
            title="重复间隔"
            subtitle={`每 ${interval} ${units[choice]}`}
            trailing={
              <RepeatNumberStepper
                label="重复间隔"
                value={interval}
                most={99}
                onChange={value => form.changeRepeat({ interval: value })}
              />
            }
          />
          {choice === 'weekly' && (
            <FieldPart label="选择每周重复日">
              <ToggleGrid
                label="每周重复日"
                items={weekdays}
                chosen={weeklyDays}
                onToggle={weekday => form.changeRepeat({ weeklyDays: [weekday] })}
              />
            </FieldPart>
          )}
          {choice === 'monthly' && <DaysOfMonth form={form} />}
          <End form={form} />
        </>
      )}
    </SettingsGroup>
  );
}

function DaysOfMonth({ form }: PartProps) {
  const { date, repeat } = form.fields;
  const { monthlyByDate, monthlyDays, monthlyOrdinal, monthlyWeekday } = repeat;
  // Without a date the calendar counts as solar, so both monthly kinds are offered. For a lunar
  // date the day grid is shown whatever monthlyByDate says; monthlyTypeOf makes the same choice
  // when it builds the rule, and the two must stay in step.
  const isLunar = date?.isLunar ?? false;
  // Adds the current ordinal in case the rule holds one outside the usual five, so that the field
  // has an option for its value. With -2 the list becomes 1, 2, 3, 4, -1, -2; with 3 the set drops
  // the duplicate and the list keeps five entries.
  const ordinals = [...new Set([1, 2, 3, 4, -1, monthlyOrdinal])];
  return (
    <FieldPart label="每月规则">
      {!isLunar && (
        <SegmentedButtonGroup
          label="每月规则"
          value={monthlyByDate}
          options={monthlyKinds}
          onChange={value => form.changeRepeat({ monthlyByDate: value })}
          expand
        />
      )}
      {monthlyByDate || isLunar ? (
        <ToggleGrid
          label="每月重复日"
          items={isLunar ? lunarDays : solarDays}
          chosen={monthlyDays}
          onToggle={day => form.changeRepeat({ monthlyDays: [day] })}
        />
      ) : (
        <div className={styles.line}>
          <ChoiceField
            label="第几个"
            value={monthlyOrdinal}
            options={ordinals.map(value => ({ value, label: ordinalLabel(value) }))}
            onChange={value => form.changeRepeat({ monthlyOrdinal: value })}
          />
          <ChoiceField
            label="星期"
            value={monthlyWeekday}
            options={longWeekdays}
            onChange={value => form.changeRepeat({ monthlyWeekday: value })}
          />
        </div>
      )}
    </FieldPart>
  );
}

/**
 * Negative ordinals count from the end of the month: 2 gives 第2, -1 gives 最后 and -2 gives 倒数第2.
 */
function ordinalLabel(ordinal: number): string {
  if (ordinal > 0) return `第${ordinal}`;
  return ordinal === -1 ? '最后' : `倒数第${-ordinal}`;
}

/**
 * A null endMode means that the repeat has no end. Turning the switch on starts with a count,
 * which has a value from the outset, whereas an end date must first be picked. The edits here name
 * endMode alone, and buildCountdownRepeatRule later takes only the value that belongs to the mode.
 */
function End({ form }: PartProps) {
  const { endMode, count } = form.fields.repeat;
  return (
    <>
      <SettingsSwitchRow
        title="结束条件"
        subtitle="可按次数或截止日期结束"
        value={endMode !== null}
        onChange={isOn => form.changeRepeat({ endMode: isOn ? 'count' : null })}
      />
      <Collapse in={endMode !== null} unmountOnExit>
        <RadioGroup aria-label="结束条件">
          <RadioRow
            title="重复"
            selected={endMode === 'count'}
            onChange={() => form.changeRepeat({ endMode: 'count' })}
            trailing={
              <span className={styles.line}>
                <RepeatNumberStepper
                  label="次数"
                  value={count}
                  most={999}
                  onChange={value => form.changeRepeat({ count: value })}
                />
                次
              </span>
            }
          />
          <RadioRow
            title="截止"
            selected={endMode === 'until'}
            onChange={() => form.changeRepeat({ endMode: 'until' })}
            trailing={<UntilButton form={form} />}
          />
        </RadioGroup>
      </Collapse>
    </>
  );
}

function UntilButton({ form }: PartProps) {
  const presenter = useService(presenterKey);
  const { today } = useService(deviceKey).clock;
  const { date, repeat } = form.fields;
  const { until, endMode } = repeat;
  const isLunar = date?.isLunar ?? false;
  // Null when no date is chosen or it has no solar day; the proposal then falls back to today.
  const begin = date && toSolarDate(date);
  // A countdown that begins later than today cannot end today.
  const proposed = until ?? (begin?.isAfter(today) ? begin : today);

  // Opens the picker that suits the calendar of the countdown's date. Closing it without a choice
  // leaves the repeat as it was.
  async function pick(anchor: HTMLElement) {
    if (!isLunar) {
      const day = await showDatePickerForStyle(presenter, proposed, anchor);
      if (day) form.changeRepeat({ until: day });
      return;
    }
    const initialDate = toPickedDate(proposed, until !== null);
    const picked = await showDropdownDatePicker(presenter, { initialDate, dateType: 'all', anchor });
    // until is kept as a solar DateTime even for a lunar countdown, so the picked date is
    // converted first. One that has no solar day is dropped by the check below.
    const day = picked && toSolarDate(picked);
    if (day) form.changeRepeat({ until: day });
  }

  // The button works only in the until mode. That mode can be on while until is still null, which
  // isEndMissing reports, and the prompt text then stands in for the date.
  return (
    <Button
      variant="outlined"
      size="small"
      disabled={endMode !== 'until'}
      onClick={event => pick(event.currentTarget)}
    >
      {until ? untilDateLabel(until, isLunar) : '选择截止日'}
    </Button>
  );
}
