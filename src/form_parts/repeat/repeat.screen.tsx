/*
 * Lists samples of the two repeat dialogs, each opened with a fixed rule and the same start.
 * Together they cover no rule, a rule that is no preset, and the weekly and both monthly forms of
 * the editor.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { OpenedSample } from '../opened_sample.tsx';
import { showCustomRepeatEditor } from './show_custom_repeat_editor.tsx';
import { showRepeatChooser } from './show_repeat_chooser.tsx';

const start = DateTime.wall(2026, 12, 30, 9);
/**
 * The interval of 2 and the end keep it from matching the Monday to Friday preset, so the chooser
 * shows it as a rule of the user's own.
 */
const everySecondWeek = new RecurrenceRule({
  frequency: 'weekly',
  interval: 2,
  byWeekdays: ['mo', 'tu', 'we', 'th', 'fr'],
  skipHolidays: true,
  until: DateTime.wall(2027, 6, 30),
});
/**
 * Negative days count from the end: in a month of 31 days these are 1, 15, 31 and 30.
 */
const monthly = new RecurrenceRule({
  frequency: 'monthly',
  monthlyType: { type: 'MonthlyDay', days: [1, 15, -1, -2] },
});
/**
 * Week -1 is the last one of the month, so this is the last Friday, twelve times.
 */
const lastFriday = new RecurrenceRule({
  frequency: 'monthly',
  monthlyType: { type: 'MonthlyWeekday', weekNumber: -1, weekday: 'fr' },
  count: 12,
});

export const screen: RegisteredScreen = {
  title: '重复',
  views: {
    单次: () => <OpenedSample open={presenter => showRepeatChooser(presenter, { rule: null, start })} />,
    自定义规则: () => (
      <OpenedSample open={presenter => showRepeatChooser(presenter, { rule: everySecondWeek, start })} />
    ),
    新规则: () => (
      <OpenedSample open={presenter => showCustomRepeatEditor(presenter, { rule: null, start })} />
    ),
    每周: () => (
      <OpenedSample open={presenter => showCustomRepeatEditor(presenter, { rule: everySecondWeek, start })} />
    ),
    每月日期: () => (
      <OpenedSample open={presenter => showCustomRepeatEditor(presenter, { rule: monthly, start })} />
    ),
    每月周几: () => (
      <OpenedSample open={presenter => showCustomRepeatEditor(presenter, { rule: lastFriday, start })} />
    ),
  },
};
