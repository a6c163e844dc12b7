/*
 * Checks the chooser's state without drawing anything: which row counts as chosen, what becomes of
 * the skipped days, and when the dialog closes. Each test opens a fresh state through `open` and
 * reads the answers that it gave to `close`.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { type ChosenRepeat, RepeatChooserState } from './repeat_chooser.ts';

type Rule = ConstructorParameters<typeof RecurrenceRule>[0];

const statutoryDays = new StatutoryDayTable();
const wednesday = DateTime.wall(2026, 12, 30, 9);
/**
 * Places in `repeatPresets`: daily, Monday to Friday, Saturday and Sunday. They must follow when
 * that list is reordered.
 */
const [daily, workdays, weekend] = [1, 5, 6];

/**
 * `answers` collects each call of `close`, so a test can also see that nothing has been answered
 * yet.
 */
function open(rule: Rule | null, isCompact = false) {
  const answers: (ChosenRepeat | null)[] = [];
  const chooser = new RepeatChooserState({
    rule: rule && new RecurrenceRule(rule),
    start: wednesday,
    statutoryDays,
    isCompact,
    close: answer => answers.push(answer),
  });
  return { chooser, answers };
}

test.each<[string, Rule | null, number, string]>([
  ['an item that does not repeat', null, 0, '自定义'],
  [
    'a preset that skips days',
    { frequency: 'weekly', byWeekdays: ['mo', 'tu', 'we', 'th', 'fr'], skipHolidays: true },
    workdays,
    '自定义',
  ],
  ['a rule of the user', { frequency: 'weekly', interval: 2 }, -1, '自定义（每2周）'],
])('shows %s', (_, rule, preset, label) => {
  const { chooser } = open(rule);
  expect([chooser.presetIndex, chooser.customLabel]).toEqual([preset, label]);
  expect(chooser.isCustomSelected).toBe(preset < 0);
});

// `choosePreset` carries `skipHolidays` over to the weekend rule. Only `confirm` fits it to the
// days, which turns it into `skipAdjustedWorkdays`.
test('smart skipping stays with another preset and follows its days', () => {
  const { chooser, answers } = open({ frequency: 'daily', skipHolidays: true });
  chooser.choosePreset(weekend);
  chooser.confirm();
  const rule = new RecurrenceRule({
    frequency: 'weekly',
    byWeekdays: ['sa', 'su'],
    skipAdjustedWorkdays: true,
  });
  expect(answers).toEqual([{ rule }]);
});

// An interval of 1 matches the daily preset, so nothing is kept as custom. The rule with interval
// 2 outlasts a visit to the preset, and skips set while it is chosen are stored in it too, or its
// row would lose the mark.
test('a rule from the editor is a preset again when it says the same', () => {
  const { chooser } = open({ frequency: 'daily', interval: 3 });
  chooser.takeCustom(new RecurrenceRule({ frequency: 'daily' }));
  expect([chooser.presetIndex, chooser.custom]).toEqual([daily, null]);

  chooser.takeCustom(new RecurrenceRule({ frequency: 'daily', interval: 2 }));
  chooser.choosePreset(daily);
  chooser.chooseCustom();
  chooser.takeSkips(new RecurrenceRule({ frequency: 'daily', interval: 2, skipHolidays: true }));
  expect(chooser.isCustomSelected).toBe(true);
  expect(chooser.customLabel).toBe('自定义（每2天，智能跳过休息日）');
});

// In a small window 'daily' waits, as its skips can still be set. No repeat and a rule from the
// editor close at once.
test('on a phone only presets wait for 确定, which may still skip days', () => {
  const { chooser, answers } = open(null, true);
  chooser.choosePreset(daily);
  expect(answers).toEqual([]);
  chooser.choosePreset(0);
  expect(answers).toEqual([{ rule: null }]);

  const custom = new RecurrenceRule({ frequency: 'daily', interval: 3 });
  chooser.takeCustom(custom);
  expect(answers.at(-1)).toEqual({ rule: custom });
});
