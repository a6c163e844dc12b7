/*
 * Supplies example content for each kind of widget. sampleWidgetContent looks up the function of
 * the kind in samples, calls it with the time, the size and the day labels, and adds the kind and
 * today. Fixed texts become rows and special days through the helpers at the end, schedules and
 * the timetable come from their own builders, and festivals are looked up with the labels passed
 * in.
 */
import type { DateTime } from '../../../../base/time/date_time.ts';
import { monthDayText } from '../../../../calendar_core/days/date_texts.ts';
import type { DayLabels } from '../../../../calendar_core/festivals/day_labels.ts';
import { sampleShiftPlan } from '../../../cards/days/card_plan.ts';
import { upcomingNamedDays } from '../parts/widget_days.ts';
import type {
  WidgetContent,
  WidgetContentOf,
  WidgetKind,
  WidgetQuadrant,
  WidgetRow,
  WidgetSize,
  WidgetSpecialDay,
} from '../widget_content.ts';
import { sampleEvents, sampleItem, sampleRow } from './sample_items.ts';
import { sampleAgenda, sampleMonth, sampleThreeDays, sampleWeek } from './sample_schedules.ts';
import { sampleTimetable } from './sample_timetable.ts';

interface SampleInput {
  readonly now: DateTime;
  readonly size: WidgetSize;
  readonly labels: DayLabels;
}

/**
 * Leaves out kind and today, since sampleWidgetContent sets them in one place for whichever kind
 * it is asked for.
 */
type SampleOf<Kind extends WidgetKind> = (
  input: SampleInput,
) => Omit<WidgetContentOf<Kind>, 'kind' | 'today'>;

/**
 * For kinds whose content holds nothing but kind and today, as their views find out by themselves
 * what the calendar says.
 */
const nothing = () => ({});

/**
 * The mapped type demands an entry for each kind, so a new WidgetKind does not compile until it
 * has a sample here.
 */
const samples: { readonly [Kind in WidgetKind]: SampleOf<Kind> } = {
  today: nothing,
  todayCalendar: nothing,
  calendar: nothing,
  almanac: nothing,
  // The summary and the countdown repeat the first rows of agenda and countdowns as plain text.
  // Nothing derives one from the other, so a change to one has to be made in both.
  info: ({ now, labels }) => ({
    weather: {
      ...{ city: '上海', condition: { wea: '晴', weaImg: 'qing' } },
      ...{ temperature: '24°', lowest: '20°', highest: '27°', air: '空气优', wind: '东南风' },
    },
    summary: '今天有3项日程 · 09:30 设计评审',
    countdown: '旅行出发 24天',
    lists: {
      agenda: rows(
        '设计评审 09:30',
        '项目讨论 14:00',
        '客户沟通 明天',
        '季度复盘 周五',
        '团队例会 周六',
        '阅读计划 周日',
      ),
      todos: rows(
        '整理计划 今天',
        '回复邮件 今天',
        '提交方案 明天',
        '确认合同 周五',
        '采购礼物 周六',
        '整理资料 周日',
      ),
      festivals: upcomingNamedDays(labels, now.epochDay, 6).map(({ info: { date, label }, days }) =>
        sampleRow(date.epochDay, label, `${days}天`),
      ),
      birthdays: rows('小满 12天', '妈妈 38天', '同学 76天', '阿哲 108天', '安安 145天', '老师 170天'),
      anniversaries: rows(
        '相识纪念 20天',
        '毕业纪念 51天',
        '首次旅行 73天',
        '结婚纪念 92天',
        '搬家纪念 124天',
        '入职纪念 158天',
      ),
      countdowns: rows(
        '旅行出发 24天',
        '项目发布 45天',
        '演唱会 68天',
        '假期开始 89天',
        '摄影展 132天',
        '新年计划 160天',
      ),
    },
  }),
  // The titles serve as keys, which works because no two sample events share a title.
  upcoming: ({ size }) => ({
    items: sampleEvents
      .slice(0, { small: 4, medium: 5, large: 7, extraLarge: 7 }[size])
      .map(({ title, time, dayLabel, color }) => ({ ...sampleItem(title, title, time, color), dayLabel })),
  }),
  todo: () => ({
    quadrants: [
      quadrant('重要且紧急', '提交项目方案 今天', '回复客户邮件 明天', '处理合同', '支付账单'),
      quadrant('重要但不紧急', '准备季度汇报 周五', '制定学习计划 周六', '每周运动', '阅读新书'),
      quadrant('紧急但不重要', '确认会议室 今天', '领取快递 今天', '预约取件', '回复通知'),
      quadrant('不重要不紧急', '整理照片 周日', '更新歌单 下周', '清理书桌', '看电影'),
    ],
  }),
  threeDay: ({ now }) => sampleThreeDays(now.epochDay),
  week: () => ({ days: sampleWeek() }),
  monthAgenda: () => ({ agenda: sampleAgenda }),
  monthSchedule: ({ now }) => ({ spans: sampleMonth(now.epochDay) }),
  course: ({ now, size }) => ({ timetable: sampleTimetable(now.epochDay, size) }),
  // The function gets the place in the list, so the ages run from 22岁 for the first name to 27岁
  // for the sixth.
  birthday: ({ now }) => ({
    days: specialDays(now, ['小满', '妈妈', '同学', '阿哲', '安安', '老师'], place => `${place + 22}岁`),
  }),
  remember: ({ now }) => ({
    days: specialDays(
      now,
      ['相识纪念', '首次旅行', '毕业纪念', '结婚纪念', '搬家纪念', '入职纪念'],
      place => `${place + 3}周年`,
    ),
  }),
  countdown: ({ now }) => ({
    days: specialDays(
      now,
      ['旅行出发', '项目交付', '新年计划', '音乐会', '假期开始', '摄影展'],
      () => '倒数日',
    ),
  }),
  // The epoch day serves as key, so the days found must differ from each other.
  holiday: ({ now, labels }) => ({
    days: upcomingNamedDays(labels, now.epochDay, 6).map(({ info: { date, label }, isFestival, days }) => ({
      ...{ key: String(date.epochDay), title: label, days, date: monthDayText(date) },
      ...{ tag: isFestival ? '节日' : '节气', target: { type: 'holiday' } },
    })),
  }),
  arrange: ({ now }) => ({ plan: sampleShiftPlan(now) }),
};

/** What the gallery shows of a widget: examples on the days around now, with the festivals of the user's own list. */
export function sampleWidgetContent(kind: WidgetKind, input: SampleInput): WidgetContent {
  // The cast is needed because TypeScript cannot tie the result of the lookup to the kind. The
  // type of samples has already checked each entry against its kind.
  return { ...samples[kind](input), kind, today: input.now.epochDay } as WidgetContent;
}

/** Makes rows of texts like "title time". */
function rows(...texts: readonly string[]): readonly WidgetRow[] {
  return texts.map((text, place) => {
    // Only the first two parts count, so a title must not contain a space. "确认合同 周五" gives a title
    // and a time; with a single word the time is undefined, and the default of sampleRow makes it
    // empty.
    const [title = '', time] = text.split(' ');
    return sampleRow(place, title, time);
  });
}

function quadrant(title: string, ...todos: readonly string[]): WidgetQuadrant {
  return { title, todos: rows(...todos) };
}

/**
 * Days from now until each sample day. Their number decides how many days specialDays returns: a
 * seventh name would be ignored, and a missing one would leave an empty title.
 */
const sampleWaits = [12, 38, 76, 108, 145, 170];

/**
 * Pairs each wait with the name at the same place and counts the date on from now, so that days
 * and date agree: from 1 June, a wait of 12 gives 13 June.
 */
function specialDays(
  now: DateTime,
  names: readonly string[],
  tagOf: (place: number) => string,
): readonly WidgetSpecialDay[] {
  return sampleWaits.map((days, place) => ({
    ...{ key: String(place), title: names[place] ?? '', days, date: monthDayText(now.date.addDays(days)) },
    ...{ tag: tagOf(place), target: { type: 'event' } },
  }));
}
