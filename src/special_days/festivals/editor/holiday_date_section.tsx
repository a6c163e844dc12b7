/*
 * Lets the user set the yearly date of a festival in the way that suits its kind. A rule that the
 * form cannot express is shown as a note, a weekday rule gets three choice fields, and a solar or
 * lunar date opens a date picker. The components keep no state of their own: they read
 * `form.fields` and send edits through `form.change`, which merges them and adjusts the day to the
 * month.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import { deviceKey } from '../../../app_state/device_services.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { holidayRuleText } from '../../../calendar_core/festivals/holiday_rule.ts';
import { ChoiceField } from '../../../form_parts/choice_field.tsx';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { showDropdownDatePicker } from '../../../ui_common/pickers/dates/show_dropdown_date_picker.tsx';
import { SettingsRow } from '../../../ui_common/rows/settings_row.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { yearlyDateText } from '../yearly_date_text.ts';
import styles from './holiday_date_section.module.css';
import type { HolidayFormState } from './holiday_form.ts';

interface HolidayDateSectionProps {
  readonly form: HolidayFormState;
}

/** The part of the form that says on which day of each year the festival is. */
export function HolidayDateSection({ form }: HolidayDateSectionProps) {
  // `isFixedRuleHoliday` already implies a stored festival; testing `form.holiday` as well lets
  // TypeScript accept it as an argument below. This check must come before the one for
  // `variation`, since such a festival has that kind too and would otherwise get the weekday
  // fields.
  if (form.holiday && form.isFixedRuleHoliday) {
    return (
      <div className={styles.note}>
        <InfoOutlined />
        <p>
          <strong>{holidayRuleText(form.holiday)}</strong>
          此节日使用特殊算法计算日期，不支持修改日期规则
        </p>
      </div>
    );
  }
  return form.fields.kind === 'variation' ? <WeekdayRule form={form} /> : <YearlyDate form={form} />;
}

/**
 * Values start at 1, not 0: `listed(12, …)` gives 1 to 12, so a value can be stored as the month
 * itself.
 */
const listed = (count: number, label: (value: number) => string) =>
  Array.from({ length: count }, (_, index) => ({ value: index + 1, label: label(index + 1) }));
const months = listed(12, month => `${month}月`);
/**
 * Five is the highest ordinal that `holiday_form.ts` recognises as a weekday rule. A larger one
 * would be taken for a fixed rule when the festival is opened again.
 */
const ordinals = listed(5, ordinal => `第${ordinal}周`);
/**
 * 1 is Monday and 7 is Sunday. The form converts this on saving with `weekday % 7`, so Sunday is
 * stored as 0.
 */
const weekdays = listed(7, weekday => weekdayLabel(weekday, '星期'));

function WeekdayRule({ form }: HolidayDateSectionProps) {
  const { month, ordinal, weekday } = form.fields;
  return (
    <>
      <div className={styles.rule}>
        <ChoiceField
          label="选择月份"
          value={month}
          options={months}
          onChange={value => form.change({ month: value })}
        />
        <ChoiceField
          label="第几周"
          value={ordinal}
          options={ordinals}
          onChange={value => form.change({ ordinal: value })}
        />
        <ChoiceField
          label="星期几"
          value={weekday}
          options={weekdays}
          onChange={value => form.change({ weekday: value })}
        />
      </div>
      <div className={styles.note}>
        <LightbulbOutlined />
        <p>例如：5月第2个星期日（母亲节）</p>
      </div>
    </>
  );
}

function YearlyDate({ form }: HolidayDateSectionProps) {
  const presenter = useService(presenterKey);
  const { today } = useService(deviceKey).clock;
  const { kind, month, day } = form.fields;
  // `variation` has been sent to `WeekdayRule` before, so a kind that is not lunar is solar here.
  const isLunar = kind === 'lunar';

  // Takes the element and not the event, because `currentTarget` is set only while the event is
  // being handled.
  async function pick(anchor: HTMLElement) {
    // The picker wants a full date, so the current year fills the gap. The year it returns is
    // ignored, as the festival recurs each year.
    const picked = await showDropdownDatePicker(presenter, {
      initialDate: { year: today.year, month, day, isLunar, isLeapMonth: false },
      dateType: isLunar ? 'lunar' : 'solar',
      formatType: 'md',
      anchor,
    });
    // Without a picked date the form stays as it was. Month and day go in together, so that the
    // day is limited by the new month and not by the old one.
    if (picked) form.change({ month: picked.month, day: picked.day });
  }

  return (
    <SettingsRow
      fieldIcon={<CalendarMonthOutlined />}
      title={yearlyDateText({ type: kind, month, day })}
      onClick={event => pick(event.currentTarget)}
    />
  );
}
