/*
 * Tests how dates are recognised in a title, through a small form that stands in for a real one.
 * `type` passes a text to the controller, which reads the form's dates and hands back new ones
 * through `onRecognised`. `set` changes the dates without telling the controller, as a hand on the
 * form would. The tests then compare the dates, the highlighted words and the title that would be
 * stored.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { type FormDates, noDates } from '../../calendar_core/typed_dates/form_dates.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { SmartDateTextController, type TitleForm } from './smart_date_text_controller.ts';

/** A form on Wednesday, 30 December 2026, at 10:00. */
class SampleForm implements TitleForm {
  readonly clock = new ManualClock(DateTime.wall(2026, 12, 30, 10).instant);
  /**
   * Left changeable, since a test switches recognition and stripping while the form is in use.
   */
  readonly settings = { aiSmartDateParseEnabled: true, aiStripDateFromTitle: true };
  readonly title: SmartDateTextController;
  fillCount = 0;

  constructor(
    private held: FormDates = noDates,
    readonly isBar = false,
  ) {
    // The fields above and the arrow functions below are already set when this runs, so the
    // controller is given a form that it can use at once.
    this.title = new SmartDateTextController(this);
  }

  readonly dates = () => this.held;

  /**
   * Replaces all dates, so the controller has to hand back those that it did not change as well.
   * The count shows whether it filled the form at all.
   */
  readonly onRecognised = (dates: FormDates) => {
    this.fillCount += 1;
    this.held = dates;
  };

  type(text: string): void {
    this.title.onTextChanged(text);
  }

  set(dates: Partial<FormDates>): void {
    this.held = { ...this.held, ...dates };
  }

  /** The dates of the form in short: 12-31 09:00-10:00, 每周三 */
  get shown(): string {
    const { start, end, allDay, recurrence } = this.held;
    if (!start) return '';
    // Characters 11 to 15 of an ISO time are hours and minutes: 2026-12-31T09:00 gives 09:00. A
    // missing end gives an empty text.
    const [from = '', to = ''] = [start, end].map(time => time?.toIso().slice(11, 16));
    const repeat = recurrence ? `, ${describeRecurrenceRule(recurrence)}` : '';
    // Cuts the year off, so 01-01 in the tests below is the first day of 2027.
    return `${start.formatDateKey().slice(5)} ${allDay ? '全天' : `${from}-${to}`}${repeat}`;
  }

  /**
   * The blank between two spans is added here: 明天下午 is lit as 明天 下午.
   */
  get lit(): string {
    return this.title.spans.map(span => this.title.text.slice(span.start, span.end)).join(' ');
  }
}

const elevenToTwelve = {
  ...noDates,
  start: DateTime.wall(2026, 12, 30, 11),
  end: DateTime.wall(2026, 12, 30, 12),
};

test('fills the form while somebody types, and each new text replaces what the last one said', () => {
  const form = new SampleForm();
  // Text, dates and lit words after each step. 下午茶 is no time of day, so the 15:00 that 下午 had set
  // is taken back, and the last row leaves the form empty again.
  const typed: [string, string, string][] = [
    ['明天', '12-31 00:00-01:00', '明天'],
    ['明天下午', '12-31 15:00-16:00', '明天 下午'],
    ['明天下午茶', '12-31 00:00-01:00', '明天'],
    ['每天8点跑步', '12-31 08:00-09:00, 每天', '每天 8点'],
    ['明天8点跑步', '12-31 08:00-09:00', '明天 8点'],
    ['下午', '12-30 15:00-16:00', '下午'],
    ['下午茶', '', ''],
  ];
  for (const [text, shown, lit] of typed) {
    form.type(text);
    expect([text, form.shown, form.lit]).toEqual([text, shown, lit]);
  }
});

// Each text is measured against the dates that the form began with, not against the last result.
// 后天 moves only the day; the next text does not name it, so the day returns to 12-30. 3点 with 2小时
// gives 15:00 to 17:00.
test('words set what they name, the form keeps the rest', () => {
  const form = new SampleForm(elevenToTwelve);
  form.type('后天交报告');
  expect(form.shown).toBe('01-01 11:00-12:00');
  form.type('每天背单词');
  expect(form.shown).toBe('12-30 11:00-12:00, 每天');
  form.type('3点开会2小时');
  expect(form.shown).toBe('12-30 15:00-17:00');
});

test('typing on never changes what was set by hand, and such words stay in the title', () => {
  const form = new SampleForm(elevenToTwelve);
  form.type('明天9点开会');
  // Moves the time by half an hour but leaves the day, so 9点 no longer stands for what the form
  // holds and only 明天 stays lit.
  form.set({ start: DateTime.wall(2026, 12, 31, 10, 30), end: DateTime.wall(2026, 12, 31, 11, 30) });
  expect(form.lit).toBe('明天');
  form.type('9点开会');
  form.type('后天9点开会');
  // 后天 still moves the day. The hour was set by hand, so 10:30 remains and 9点 is kept in the title
  // as ordinary text.
  expect([form.shown, form.title.parsedInputTitle()]).toEqual(['01-01 10:30-11:30', '9点开会']);
});

// At 10:00 on the same day 7点 means 19:00, since 07:00 is over. On 2 January both are still to
// come, and the morning is taken.
test('an hour is that of the day that was picked', () => {
  const form = new SampleForm(elevenToTwelve);
  form.type('7点集合');
  expect(form.shown).toBe('12-30 19:00-20:00');
  form.set({ start: DateTime.wall(2027, 1, 2, 19), end: DateTime.wall(2027, 1, 2, 20) });
  form.type('7点集合出发');
  expect(form.shown).toBe('01-02 07:00-08:00');
});

// Adding skipped days does not count as a repeat set by hand: 每周三 is still recognised and removed
// from the title, and the skips survive further typing.
test('a repeat with the rest days left out is still the one that was typed', () => {
  const form = new SampleForm();
  form.type('每周三早上跑步');
  form.set({ recurrence: form.dates().recurrence?.copyWith({ skipHolidays: true }) ?? null });
  form.type('每周三早上跑步5公里');
  expect([form.shown, form.title.parsedInputTitle()]).toEqual([
    '12-30 08:00-09:00, 每周三，智能跳过休息日',
    '跑步5公里',
  ]);
});

test.each<[string, (form: SampleForm) => void]>([
  ['cleared', form => form.set(noDates)],
  ['drawn on the calendar', form => form.title.keepDates()],
])('dates that were %s stay so, and the title is stored as it was typed', (_, decide) => {
  const form = new SampleForm(elevenToTwelve);
  decide(form);
  // Read before typing, as the two cases differ: an empty form in one, 11:00 to 12:00 in the
  // other.
  const { shown } = form;
  form.type('明天晚上8点开会讨论预算');
  expect([form.shown, form.lit, form.title.parsedInputTitle()]).toEqual([
    shown,
    '',
    '明天晚上8点开会讨论预算',
  ]);
});

test('nothing is recognised or changed while an input method is composing', () => {
  const form = new SampleForm();
  form.type('明天开会');
  // The second argument says that an input method is composing. The unfinished text is taken over,
  // but 后天 is not recognised yet. The lit span moves along with its words, so it still covers 明天
  // behind the inserted line, and the form has been filled just once.
  form.title.onTextChanged("xia'wu明天开会", true);
  form.title.onTextChanged('后天\n明天开会', true);
  expect([form.title.text, form.lit, form.fillCount]).toEqual(['后天\n明天开会', '明天', 1]);
  // Once composing is over, the line break becomes a blank and 后天 is recognised.
  form.title.onTextChanged('后天\n明天开会');
  expect([form.title.text, form.shown]).toEqual(['后天 明天开会', '01-01 00:00-01:00']);

  form.title.onTextChanged('大后天开会', true);
  // The title is asked for first, and that already settles the text still being composed: 大后天 is
  // gone from it, and the form shows 01-02.
  expect([form.title.parsedInputTitle(), form.shown]).toEqual(['开会', '01-02 00:00-01:00']);
});

test('words keep the day that they meant when they were typed', () => {
  const form = new SampleForm();
  form.clock.instant = DateTime.wall(2026, 12, 30, 23, 58).instant;
  form.type('明天下午3点交报告');
  // Two minutes before midnight plus four makes 00:02 on 31 December. 明天 was typed the day before
  // and goes on meaning the 31st.
  form.clock.advance(4 * 60_000);
  form.type('明天下午4点交报告初稿');
  expect(form.shown).toBe('12-31 16:00-17:00');

  form.set(noDates);
  // Forgets the earlier reading together with its day. The same words now count from the 31st and
  // give 1 January.
  form.title.startAfresh();
  form.type('明天下午4点交报告初稿');
  expect(form.shown).toBe('01-01 16:00-17:00');
});

test('who tidies the title keeps the date, in a bar it goes with its words', () => {
  const [form, bar] = [new SampleForm(), new SampleForm(noDates, true)];
  const words = '明天下午4点半';
  // The words shrink from their end until none are left. The form keeps 16:30, the time of the
  // complete words, and not the 15:00 of a shortened 下午. The bar drops the date along with them.
  for (const each of [form, bar]) {
    // Key by key: 下午 alone would be 3 o'clock.
    for (let length = words.length; length >= 0; length--) each.type(`和老王${words.slice(0, length)}开会`);
    each.type('和老王开会讨论');
  }
  expect([form.shown, bar.shown]).toEqual(['12-31 16:30-17:30', '']);
  // An emptied title takes the kept date away too. In a bar a day without a time becomes an
  // all-day date, where the form would give 00:00 to 01:00.
  form.type('');
  bar.type('明天开会');
  expect([form.shown, bar.shown]).toEqual(['', '12-31 全天']);
});

test('recognition can be switched off and on', () => {
  const form = new SampleForm();
  form.type('明天8点开会');
  form.settings.aiSmartDateParseEnabled = false;
  // Switched off, the dates found earlier stay, but no word is lit and the title is stored whole.
  form.title.resetRecognition();
  form.type('后天9点开会');
  expect([form.shown, form.lit, form.title.parsedInputTitle()]).toEqual([
    '12-31 08:00-09:00',
    '',
    '后天9点开会',
  ]);
  form.settings.aiSmartDateParseEnabled = true;
  // Reads the present text again, so 后天 and 9点 count without another key being pressed.
  form.title.resetRecognition();
  expect([form.shown, form.lit]).toEqual(['01-01 09:00-10:00', '后天 9点']);
  // Affects only the stored title and needs no reset; the dates remain recognised.
  form.settings.aiStripDateFromTitle = false;
  expect(form.title.parsedInputTitle()).toBe('后天9点开会');
});

test('the title goes on in another form', () => {
  const [event, todo] = [new SampleForm(elevenToTwelve), new SampleForm()];
  event.type('明天9点开会');
  event.set({ start: DateTime.wall(2026, 12, 31, 10, 30), end: DateTime.wall(2026, 12, 31, 11, 30) });
  todo.set(event.dates());
  // Brings along what was typed and what was set by hand. Without that the second form could not
  // know that 10:30 is to stay, and 9点 would replace it.
  todo.title.takeOver(event.title);
  expect(todo.lit).toBe('明天');
  todo.type('后天9点开会');
  expect(todo.shown).toBe('01-01 10:30-11:30');
});
