/*
 * Runs a special day through the whole chain from form fields to displayed texts and compares
 * every string. Each table row is turned into an event by `newSpecialDay`, which `describe` passes
 * to the entry builders and then to the matching card and detail functions. Both results are
 * flattened into plain lines, so one row pins down wording, order and date arithmetic together.
 * The current day is handed in as a value, which keeps the counts fixed. A second test covers
 * countdowns with a weekly rule, where the texts depend on whether another occurrence is still to
 * come.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../../calendar_core/days/statutory_day_table.ts';
import type { PickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import { RecurrenceExpander } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { buildAnniversaryEntry } from '../../../events/special_days/anniversaries.ts';
import { AnniversaryMilestones, milestoneDays } from '../../../events/special_days/anniversary_milestones.ts';
import { buildBirthdayEntry } from '../../../events/special_days/birthdays.ts';
import { buildCountdownEntry } from '../../../events/special_days/countdowns.ts';
import { newSpecialDay } from '../../form/special_day_event.ts';
import type { SpecialDayFields } from '../../form/special_day_fields.ts';
import type { SpecialDayKind } from '../../form/special_day_kind.ts';
import { anniversaryCard, anniversaryDetail } from './anniversary_texts.ts';
import { birthdayCard, birthdayDetail } from './birthday_texts.ts';
import { countdownCard, countdownDetail } from './countdown_texts.ts';
import type { SpecialDayCard, SpecialDayDetail } from './special_day_texts.ts';

const expander = new RecurrenceExpander(new StatutoryDayTable());

/**
 * The builders are tried in turn and the first that returns an entry decides which texts are made,
 * so the kind need not be passed in. A null item falls through all three and ends in the error,
 * which makes a row fail loudly if no event could be created.
 */
function describe(item: CalendarEvent | null, today: DateTime): [SpecialDayCard, SpecialDayDetail] {
  const birthday = item && buildBirthdayEntry(item, today);
  if (birthday) return [birthdayCard(birthday, today), birthdayDetail(birthday, today)];
  const anniversary = item && buildAnniversaryEntry(item, today);
  if (anniversary) return [anniversaryCard(anniversary, today), anniversaryDetail(anniversary, today)];
  const countdown = item && buildCountdownEntry(item, today, expander);
  if (countdown) return [countdownCard(countdown, today), countdownDetail(countdown)];
  throw new Error('Nothing to describe');
}

/**
 * Reads the shorthand of the table: `1989-12-24 lunar` gives year 1989, month 12, day 24 and
 * `isLunar` true. The part after the space is cut off before the numbers are read. Year 0 stands
 * for a date without a known year, as in the `0-12-30 lunar` row, whose expected texts have no
 * age. Leap months cannot be written this way.
 */
function date(text: string): PickedDate {
  const [year = 0, month = 0, day = 0] = text.split(' ')[0]?.split('-').map(Number) ?? [];
  return { year, month, day, isLunar: text.includes('lunar'), isLeapMonth: false };
}

/**
 * With `includeStart` the start date itself is day 1, so day 1000 of 2024-04-20 lies 999 days
 * later, on 2027-01-14, and day 100 lies 99 days later, on 2024-07-28.
 */
const love = new AnniversaryMilestones({
  enabled: true,
  includeStart: true,
  nodes: [milestoneDays(100, '百日'), milestoneDays(1000, '千日')],
});
/**
 * Without yearly returns nothing follows the start date, so ten days after it the card says that
 * the day is over.
 */
const once = new AnniversaryMilestones({ annual: false });

// The columns are kind, picked date, current day, fields that differ from the defaults, the card
// as one line, and the detail as lines with the title first. In the first row the lunar birthday
// falls on 1990-01-20 in the solar calendar; 13524 days have passed by 2027-01-30, and the next
// birthday is one day away.
test.each<[SpecialDayKind, string, string, Partial<SpecialDayFields>, string, string[]]>([
  [
    'birthday',
    '1989-12-24 lunar',
    '2027-01-30',
    {},
    '农历 1989年腊月廿四 [37 岁]',
    [
      '距 小林 37 岁生日 1 农历 1989年腊月廿四',
      '下次生日 公历 2027年1月31日  周日',
      '公历生日 1990年1月20日',
      '农历生日 1989年腊月廿四',
      '届时年龄 37 周岁（38 虚岁）',
      '已出生 13524 天',
      '属相 蛇',
      '星座 水瓶座',
    ],
  ],
  [
    'birthday',
    '0-12-30 lunar',
    '2027-02-05',
    { name: '姥姥的生日' },
    '农历 腊月三十',
    ['姥姥 生日快乐！ 🎂 就是今天', '出生日期 农历 腊月三十', '公历生日 2月5日', '农历生日 腊月三十'],
  ],
  [
    'anniversary',
    '2024-04-20',
    '2026-12-30',
    { name: '旅行 · 云南', milestones: love },
    '公历 2024年4月20日 下次纪念：千日（第1000天） [天数纪念]',
    [
      '旅行 · 云南 · 千日（第1000天） 15 公历 2024年4月20日',
      '起始日期 公历 2024年4月20日',
      '下次纪念 公历 2027年1月14日  周四',
      '已陪伴 984 天',
      '千日（第1000天） 2027年1月14日',
      '百日（第100天） 2024年7月28日 · 已过去',
    ],
  ],
  [
    'anniversary',
    '2014-10-18',
    '2026-10-18',
    { name: '结婚纪念日' },
    '公历 2014年10月18日 [12周年]',
    [
      '结婚 12 周年纪念日快乐！ 🎊 就是今天',
      '起始日期 公历 2014年10月18日',
      '今年周年 第 12 周年',
      '已陪伴 4383 天',
    ],
  ],
  [
    'anniversary',
    '2014-10-18',
    '2014-10-28',
    { milestones: once },
    '公历 2014年10月18日 [已过去]',
    ['小林 · 已过去 已过去10 公历 2014年10月18日', '起始日期 公历 2014年10月18日', '已陪伴 10 天'],
  ],
  [
    'anniversary',
    '2027-05-01',
    '2026-12-30',
    {},
    '公历 2027年5月1日 [还有]',
    [
      '距 小林 起始日 还有122 公历 2027年5月1日',
      '起始日期 公历 2027年5月1日',
      '下次纪念 公历 2027年5月1日  周六',
    ],
  ],
  [
    'countdown',
    '2026-11-23 lunar',
    '2026-12-30',
    {},
    '农历 2026年冬月廿三 [还有] 冬月廿三',
    ['小林 还有1 农历 2026年冬月廿三  周四', '目标日期 农历 2026年冬月廿三', '那天星期 周四'],
  ],
])('%s of %s on %s', (kind, picked, today, fields, card, detail) => {
  // The fallback is there for the type, as `parse` may return null; the dates in the table are all
  // readable.
  const day = DateTime.parse(today) ?? DateTime.wall(1, 1, 1);
  // The row's own fields are spread last, so a name given there replaces the default one.
  const event = newSpecialDay(kind, { name: '小林', date: date(picked), ...fields }, day);
  // `before` is the detail's badge, renamed because the card has a badge too. It defaults to an
  // empty string so that a missing one does not print as `undefined`.
  const [{ captions, label, badge }, { title, hero, badge: before = '', subtitle, ...rest }] = describe(
    event,
    day,
  );
  const chip = label ? ` [${label}]` : '';
  expect(captions.join(' ') + chip + (badge ? ` ${badge.top}${badge.main}` : '')).toBe(card);
  // Milestones are appended after the ordinary rows, so the expected list also fixes their order:
  // the coming day 1000 stands before day 100, which has passed.
  const rows = [...rest.rows, ...(rest.milestones ?? [])].map(row => `${row.label} ${row.value}`);
  expect([`${title} ${before}${hero} ${subtitle}`, ...rows]).toEqual(detail);
});

test('a countdown that repeats names its rule, and its last day once it is over', () => {
  const event = newSpecialDay(
    'countdown',
    { name: '交周报', date: date('2027-01-01') },
    DateTime.wall(2027, 1, 1),
  );
  // Lays a weekly rule over the same event, so the cases differ in nothing but the rule's other
  // settings.
  const weekly = (rule: Partial<RecurrenceRule>) =>
    event?.copyWith({ recurrence: new RecurrenceRule({ frequency: 'weekly', ...rule }) }) ?? null;
  const rowsOf = (item: CalendarEvent | null) =>
    describe(item, DateTime.wall(2027, 1, 20))[1].rows.map(({ label, value }) => `${label} ${value}`);
  // 2027-01-01 is a Friday. Seen from Wednesday 2027-01-20, the next occurrence of the endless
  // rule is Friday 2027-01-22.
  expect(rowsOf(weekly({}))).toEqual(['下次倒数 公历 2027年1月22日', '重复方式 每周五', '那天星期 周五']);
  // Two occurrences are 1 and 8 January. Both are over by the 20th, so the last one is shown,
  // under the label of a target date instead of a next one.
  expect(rowsOf(weekly({ count: 2 }))[0]).toBe('目标日期 公历 2027年1月8日');
});
