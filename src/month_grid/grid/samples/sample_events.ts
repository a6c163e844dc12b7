/*
 * Turns short tuples into calendar events on fixed dates, so that samples do not depend on the
 * current day. One function reads the tuples for the two written lists, once as the module loads,
 * and for the generated list, at each call. The tuples hold only days and times; year and month
 * come from the caller.
 */
import { DateTime } from '../../../base/time/date_time.ts';
import { CalendarEvent } from '../../../events/model/calendar_event.ts';

/**
 * The keys serve as category ids too, and the tuple type below accepts no others.
 */
export const sampleColors = {
  work: 0xff4285f4,
  family: 0xfffb8c00,
  personal: 0xff43a047,
  travel: 0xff7e57c2,
  health: 0xff26a69a,
  default_category_birthday: 0xffe7643d,
  default_category_anniversary: 0xffd81b60,
};

/**
 * An event without an end gets its start as its end, as the birthday on the 14th does.
 */
type Sample = readonly [calendar: keyof typeof sampleColors, title: string, start: string, end?: string];

/** Events of October 2025. "3" lasts all day, "3 10:00" does not. */
const october: readonly Sample[] = [
  ['travel', '云南自驾：昆明、大理、丽江', '1', '7'],
  ['family', '国庆家庭聚餐', '1 18:00', '1 20:30'],
  ['family', '和爸妈赏月', '6 19:00', '6 21:00'],
  ['work', '节后例会', '9 09:30', '9 10:30'],
  ['work', '季度目标评审', '10 14:00', '10 16:00'],
  ['health', '游泳', '10 19:30', '10 20:30'],
  ['personal', '摄影展', '12 10:00', '12 12:00'],
  ['work', '产品周会', '13 10:00', '13 11:00'],
  ['default_category_birthday', '妈妈生日', '14'],
  ['work', '客户拜访', '15 09:00', '15 11:00'],
  ['family', '接孩子放学', '15 16:30', '15 17:00'],
  ['health', '瑜伽', '15 19:00', '15 20:00'],
  ['work', '上海出差', '16', '17'],
  ['work', '供应商会议', '16 14:00', '16 15:30'],
  ['personal', '读书会', '18 15:00', '18 17:00'],
  ['work', '产品周会', '20 10:00', '20 11:00'],
  ['work', '年度预算', '20', '31'],
  ['health', '体检', '21 08:00', '21 10:00'],
  ['default_category_anniversary', '结婚纪念日', '22'],
  ['personal', '陶艺课', '25 14:00', '25 16:00'],
  ['family', '奶奶来家里住', '25', '28'],
  ['work', '产品周会', '27 10:00', '27 11:00'],
  ['work', '面试', '28 14:00', '28 15:00'],
  ['work', '发布准备', '28 16:00', '28 18:00'],
  ['personal', '万圣节派对', '31 19:00', '31 22:00'],
];

export const ordinaryEvents = october.map(sample => eventOf(2025, 10, sample));

/**
 * With weeks from Monday the 1st stands in column 6, and (6 + 31) / 7 rounds up to six rows.
 */
const longTitles: readonly Sample[] = [
  ['travel', '留学申请材料准备与推荐信跟进', '2', '24'],
  ['work', 'Quarterly review with the international design team', '4 09:00', '4 12:00'],
  ['family', '带孩子去自然博物馆看新开的恐龙特展并在附近吃午饭', '7 10:00', '7 14:00'],
  ['work', '与市场、销售、客服三个部门一起讨论下半年的合作计划', '11', '13'],
  ['health', '预约牙医并带上去年拍的全景片和医保卡', '18 08:30', '18 09:30'],
  ['personal', '夜班火车', '20 22:00', '22 08:00'],
  ['travel', '春季徒步训练营', '9', '31'],
];

/** Events of March 2026, which lies in six weeks. */
export const longEvents = longTitles.map(sample => eventOf(2026, 3, sample));

const calendars = ['work', 'family', 'personal', 'travel', 'health'] as const;

/** Makes so many events on each day from October to December 2025, but twelve on the 15th. */
export function eventsOnEachDay(countOfDay: number): readonly CalendarEvent[] {
  // 92 is 31 + 30 + 31. The day numbers run on past the end of October, so 32 means 1 November and
  // relies on DateTime.wall to carry it over. Index 14 is the 15th of October, where a count below
  // twelve is raised and a larger one is kept.
  return Array.from({ length: 92 }, (_, day) =>
    Array.from({ length: day === 14 ? Math.max(12, countOfDay) : countOfDay }, (_, index) => {
      // Hours run from 7 to 21. The sixteenth event of a day starts at 7:00 again, beside the
      // first.
      const hour = 7 + (index % 15);
      // Adding the day makes each day begin with another calendar than the day before. The
      // remainder stays within the list, so the fallback is there for the type only.
      const calendar = calendars[(day + index) % calendars.length] ?? 'work';
      return eventOf(2025, 10, [
        calendar,
        `第${index + 1}件事`,
        `${day + 1} ${hour}:00`,
        `${day + 1} ${hour}:45`,
      ]);
    }),
  ).flat();
}

function eventOf(year: number, month: number, [categoryId, title, start, end]: Sample): CalendarEvent {
  // "9 09:30" gives 9, 9 and 30; "14" gives the day alone and leaves hour and minute undefined.
  const moment = (text: string) => {
    const [day, hour, minute] = text.split(/[ :]/).map(Number);
    return DateTime.wall(year, month, day, hour, minute);
  };
  // The id includes the start because titles repeat: 产品周会 stands on the 13th, the 20th and the
  // 27th.
  return new CalendarEvent({
    id: `${title} ${start}`,
    categoryId,
    title,
    start: moment(start),
    end: moment(end ?? start),
    allDay: !start.includes(':'),
  });
}
