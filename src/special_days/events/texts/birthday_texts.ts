import type { DateTime } from '../../../base/time/date_time.ts';
import { constellationOf } from '../../../calendar_core/days/constellation.ts';
import { zodiacAnimal } from '../../../calendar_core/lunar/ganzhi.ts';
import { LunarDate } from '../../../calendar_core/lunar/lunar_date.ts';
import { formatCalendarDateLabel, toPickedDate } from '../../../calendar_core/lunar/picked_date.ts';
import { specialDayName } from '../../../events/model/special_day_title.ts';
import { type BirthdayEntry, birthDate } from '../../../events/special_days/birthdays.ts';
import { pickedDateOf } from '../../../events/special_days/special_dates.ts';
import { dateWithWeekday, specialDayDateCaption } from './special_day_date_caption.ts';
import { type InfoRow, infoRows, type SpecialDayCard, type SpecialDayDetail } from './special_day_texts.ts';

export function birthdayCard(entry: BirthdayEntry, today: DateTime): SpecialDayCard {
  const { item, nextDate, daysLeft, zhouSui } = entry;
  return {
    ...{ item, nextDate, daysLeft },
    captions: [specialDayDateCaption(item, today.year)],
    label: zhouSui > 0 ? `${zhouSui} 岁` : undefined,
  };
}

export function birthdayDetail(entry: BirthdayEntry, today: DateTime): SpecialDayDetail {
  const { item, nextDate, daysLeft, zhouSui, xuSui } = entry;
  const caption = specialDayDateCaption(item, today.year);
  const isToday = daysLeft === 0;
  const name = specialDayName(item.title, 'birthday');
  const birthday = `${name} ${zhouSui > 0 ? `${zhouSui} 岁` : ''}生日`.trim();
  const birth = birthDate(item, today);
  const daysLived = birth ? today.daysSince(birth) : 0;
  const lunarBirth = birth && LunarDate.fromSolar(birth);
  return {
    ...{ item, nextDate },
    title: isToday ? `${birthday}快乐！` : `距 ${birthday}`,
    hero: isToday ? '🎂' : daysLeft,
    subtitle: isToday ? '就是今天' : caption,
    rows: infoRows(
      !birth && { icon: 'birth', label: '出生日期', value: caption },
      !isToday && { icon: 'date', label: '下次生日', value: dateWithWeekday(nextDate) },
      ...datesInBothCalendars(entry, today),
      zhouSui > 0 && {
        icon: 'age',
        label: isToday ? '今天年龄' : '届时年龄',
        value: `${zhouSui} 周岁（${xuSui} 虚岁）`,
      },
      daysLived > 0 && { icon: 'elapsed', label: '已出生', value: `${daysLived} 天` },
      lunarBirth && { icon: 'animal', label: '属相', value: zodiacAnimal(lunarBirth.yearGanzhi) },
      birth && { icon: 'sign', label: '星座', value: constellationOf(birth) },
    ),
  };
}

/**
 * The date of birth in both calendars. Without a year of birth, the other calendar has the date of the next birthday.
 */
function datesInBothCalendars({ item, nextDate }: BirthdayEntry, today: DateTime): readonly InfoRow[] {
  const { specialData: data, start } = item;
  if (!data || !start) return [];
  const isYearKnown = data.hasKnownOriginYear(today.year);
  const day = isYearKnown ? birthDate(item, today) : nextDate;
  const dates = [pickedDateOf(data, start), ...(day ? [toPickedDate(day, !data.isLunar)] : [])];
  return dates
    .map<InfoRow>(date => ({
      icon: date.isLunar ? 'lunar' : 'solar',
      label: date.isLunar ? '农历生日' : '公历生日',
      value: formatCalendarDateLabel(date, { prefix: false, year: isYearKnown }),
    }))
    .sort((a, b) => Number(a.icon === 'lunar') - Number(b.icon === 'lunar'));
}
