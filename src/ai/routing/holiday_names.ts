import type { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';

const namesByAlias: Readonly<Record<string, string>> = {
  五一国际劳动节: '劳动节',
  五一劳动节: '劳动节',
  劳动节: '劳动节',
  五一: '劳动节',
  十一国庆节: '国庆节',
  国庆: '国庆节',
  十一: '国庆节',
  端午: '端午节',
  中秋: '中秋节',
  清明: '清明节',
  春节: '春节',
  元旦: '元旦',
};

/** What people call the days with days off, the longer name first where one holds another. */
export const holidayAliases = Object.keys(namesByAlias).join('|');

/** 国庆节 of 十一. Any other name stays as it is. */
export function holidayNameOf(name: string): string {
  const trimmed = name.trim();
  return namesByAlias[trimmed] ?? trimmed;
}

/** The festival of the user's list that a name means, also a shorter or a longer one if it fits only one of them. */
export function findHolidayByName(name: string, holidays: readonly HolidayItem[]): HolidayItem | null {
  const wanted = holidayNameOf(name);
  if (wanted === '') return null;
  const namesOf = (holiday: HolidayItem) =>
    [holiday.name, holiday.shortName].map(each => each.trim()).filter(each => each !== '');
  const called = holidays.find(holiday => namesOf(holiday).some(each => holidayNameOf(each) === wanted));
  if (called || wanted.length < 2) return called ?? null;
  const [similar = null, ...others] = holidays.filter(holiday =>
    namesOf(holiday).some(each => each.length > 1 && (each.includes(wanted) || wanted.includes(each))),
  );
  return others.length === 0 ? similar : null;
}
