/*
 * Draws two groups of settings for a term: its name, dates, weeks and zone, and below them when
 * its lessons remind. Neither keeps state of its own. Values come from the editor's fields and
 * from the dates it derives, and each choice goes back through editor.change, so a new start day,
 * week count or first weekday also moves the dates shown beside it. Nothing is stored until the
 * form is saved.
 */
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import DateRangeOutlined from '@mui/icons-material/DateRangeOutlined';
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import PublicRounded from '@mui/icons-material/PublicRounded';
import ViewWeekOutlined from '@mui/icons-material/ViewWeekOutlined';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { ChoiceField } from '../../form_parts/choice_field.tsx';
import { NameArea } from '../../form_parts/fields/name_area.tsx';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { showTimeZonePicker } from '../../ui_common/pickers/time_zones/show_time_zone_picker.tsx';
import { zoneLabel } from '../../ui_common/pickers/time_zones/zone_labels.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { noReminders, remindersOfCourses } from '../data/timetable.ts';
import type { TermEditor } from './term_editor.ts';
import styles from './term_information.module.css';
import { termReminderLabel } from './term_reminder_label.ts';

/**
 * Runs from 1 to 60 weeks: place 0 gives the value 1, place 59 gives 60.
 */
const weekCounts = Array.from({ length: 60 }, (_, at) => ({ value: at + 1, label: `${at + 1} 周` }));
const weekStarts = [1, 7].map(weekday => ({ value: weekday, label: weekdayLabel(weekday, '周') }));
/**
 * Two special values stand beside plain minutes, in the order in which they are offered. Here 0 is
 * a real choice, a reminder at the very start of the lesson, and must not be treated as no
 * reminder.
 */
const offeredReminders = [remindersOfCourses, noReminders, 0, 5, 10, 15, 30, 60];

interface TermInformationProps {
  readonly editor: TermEditor;
  readonly onSave: () => void;
}

/** The part of the form that says what a term is called, and when it is. */
export function TermInformation({ editor, onSave }: TermInformationProps) {
  const presenter = useService(presenterKey);
  const { fields, termStart, termEnd, firstWeekStart, zone } = editor;

  // Stores the picked day as its epochDay, the form in which the editor keeps it. The test is on
  // the day object, not on its number, so a day numbered 0 would still count; without a day the
  // term keeps its start.
  async function pickStartDate(anchor: Anchor): Promise<void> {
    const day = await showDatePickerForStyle(presenter, termStart, anchor);
    if (day) editor.change({ startDay: day.epochDay });
  }

  async function pickTimeZone(): Promise<void> {
    // The picker opens at the resolved zone: a term that names none shows that of the device.
    // Opening it writes nothing, so such a term goes on following the device until a zone is
    // chosen.
    const timezone = await showTimeZonePicker(presenter, {
      title: '选择课程时区',
      value: zone.id,
      systemZone: deviceTimeZone().name,
    });
    if (timezone) editor.change({ timezone });
  }

  // The end shown is counted from the start of week 1, not from the start date: 16 weeks end 16 ×
  // 7 - 1 = 111 days after that first day. The choice of first weekday shows any stored value
  // other than 7 as 1, but that is display only; the field changes when the user picks.
  return (
    <SettingsGroup>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: `NameArea` is one. The whole row leads to it. */}
      <label className={styles.name}>
        <span>学期名称</span>
        <NameArea
          aria-label="学期名称"
          placeholder="例如：2026 秋季学期"
          enterKeyHint="done"
          autoFocus={editor.isNew}
          value={fields.name}
          onChange={event => editor.change({ name: event.target.value })}
          onEnter={onSave}
        />
      </label>
      <SettingsRow
        fieldIcon={<CalendarTodayOutlined />}
        title="开学日期"
        subtitle={`第1周：${monthDayText(firstWeekStart)} – ${monthDayText(firstWeekStart.addDays(6))}`}
        trailing={termStart.formatDateKey()}
        onClick={event => pickStartDate(event.currentTarget)}
      />
      <SettingsRow
        fieldIcon={<DateRangeOutlined />}
        title="学期周数"
        subtitle={`结束于 ${termEnd.formatDateKey()}`}
        trailing={
          <ChoiceField
            label="学期周数"
            value={fields.totalWeeks}
            options={weekCounts}
            onChange={totalWeeks => editor.change({ totalWeeks })}
          />
        }
      />
      <SettingsRow
        fieldIcon={<ViewWeekOutlined />}
        title="每周开始"
        trailing={
          <ChoiceField
            label="每周开始"
            value={fields.weekStart === 7 ? 7 : 1}
            options={weekStarts}
            onChange={weekStart => editor.change({ weekStart })}
          />
        }
      />
      <SettingsRow
        fieldIcon={<PublicRounded />}
        title="课程时区"
        trailing={zoneLabel(zone.id, termStart, { name: zone.isSystem ? '系统默认时区' : undefined })}
        onClick={pickTimeZone}
      />
    </SettingsGroup>
  );
}

/** The part of the form that says when the lessons of all courses remind. */
export function TermReminder({ editor }: Pick<TermInformationProps, 'editor'>) {
  const { reminderMinutesBefore: value } = editor.fields;
  // The term's own value joins the offered ones, so the field can show a choice that is not in the
  // list. A stored 20 is added at the end, while a stored 10 is already there and the Set keeps it
  // once.
  const options = [...new Set([...offeredReminders, value])].map(minutes => {
    const label = termReminderLabel({ reminderMinutesBefore: minutes });
    // Drops the prefix for the short form: “统一：提前 10 分钟” becomes “提前 10 分钟”. The labels of the two
    // special values lack it and stay whole.
    return { value: minutes, label, shortLabel: label.replace('统一：', '') };
  });
  return (
    <SettingsGroup>
      <SettingsRow
        fieldIcon={<NotificationsNoneRounded />}
        title="课程提醒"
        subtitle={explanationOf(value)}
        trailing={
          <ChoiceField
            label="课程提醒"
            value={value}
            options={options}
            onChange={reminderMinutesBefore => editor.change({ reminderMinutesBefore })}
          />
        }
      />
    </SettingsGroup>
  );
}

/**
 * Both special values have to be sorted out first; what is left, 0 included, is a number of
 * minutes that holds for all courses.
 */
function explanationOf(reminderMinutesBefore: number): string {
  if (reminderMinutesBefore === remindersOfCourses) return '按每门课程的设置提醒。';
  return reminderMinutesBefore === noReminders
    ? '本学期不提醒，课程原设置保留。'
    : '所有课程统一提醒，原设置保留。';
}
