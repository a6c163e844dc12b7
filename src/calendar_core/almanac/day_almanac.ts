/*
 * Gathers the signs of one day into the texts that are shown for it. `forDate` is the only way in:
 * it converts the solar date once, and the getters derive their values from that one `LunarDate`
 * through the sign, god and mansion functions. Nothing is cached here, so each access works its
 * value out again, and a caller that needs several fields of `details` does best to read it once.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { type Ganzhi, zodiacAnimal } from '../lunar/ganzhi.ts';
import { LunarDate } from '../lunar/lunar_date.ts';
import { dayYiJi } from './day_activities.ts';
import {
  chongText,
  dayDecade,
  dayGods,
  dayNayin,
  dayNineStar,
  dayOfficer,
  fetusGod,
  nineStarText,
  pengzuTaboo,
  shaDirection,
  sixYao,
  termPentad,
} from './day_signs.ts';
import { godDirection } from './directions.ts';
import { dayDutyGod, dutyGodPath, hourDutyGod } from './duty_gods.ts';
import { lunarMansion } from './lunar_mansion.ts';

export interface AlmanacHour {
  readonly ganzhi: Ganzhi;
  readonly luck: '吉' | '凶';
}

/** The almanac of one day, as the app shows it. */
export class DayAlmanac {
  private constructor(
    readonly date: DateTime,
    readonly lunar: LunarDate,
  ) {}

  /** The almanac of a day. Null when the lunar calendar does not know the day. */
  static forDate({ date }: DateTime): DayAlmanac | null {
    const lunar = LunarDate.fromSolar(date);
    return lunar && new DayAlmanac(date, lunar);
  }

  get lunarText(): string {
    return this.lunar.monthDayText;
  }

  get ganzhiText(): string {
    const { yearGanzhi, monthGanzhi, dayGanzhi } = this.lunar;
    return `${yearGanzhi}年 ${monthGanzhi}月 ${dayGanzhi}日 [属${zodiacAnimal(yearGanzhi)}]`;
  }

  get seasonText(): string {
    return `纳音 ${dayNayin(this.lunar)} · ${termPentad(this.lunar)}`;
  }

  get yi(): readonly string[] {
    // The merged list can be empty when each suited activity is also forbidden, for example 嫁娶
    // alone on both sides; it then reads 无.
    return orNone(dayYiJi(this.lunar).yi);
  }

  get ji(): readonly string[] {
    return orNone(dayYiJi(this.lunar).ji);
  }

  get details() {
    const { lunar } = this;
    // `dayGods` puts 无 in place of an empty list, so a day without gods still gets a text after
    // joining.
    const gods = dayGods(lunar);
    const mansion = lunarMansion(lunar);
    return {
      animal: zodiacAnimal(lunar.yearGanzhi),
      nayin: dayNayin(lunar),
      god: dayDutyGod(lunar),
      chong: `${chongText(lunar)} 煞${shaDirection(lunar)}`,
      star: mansion.name,
      officer: `${dayOfficer(lunar)}日`,
      fetus: fetusGod(lunar),
      goodGods: gods.good.join(' '),
      badGods: gods.bad.join(' '),
      starLuck: mansion.luck,
      wealth: godDirection('wealth', lunar),
      joy: godDirection('joy', lunar),
      fortune: godDirection('fortune', lunar),
      yang: godDirection('yang', lunar),
      yin: godDirection('yin', lunar),
      nineStar: nineStarText(dayNineStar(lunar)),
      void: dayDecade(lunar),
      sixYao: sixYao(lunar),
      pengzu: pengzuTaboo(lunar),
    };
  }

  /** The double hours from 子 to 亥. 子 begins at 23:00. */
  get hours(): readonly AlmanacHour[] {
    // Drops the first pillar and moves the last to the front, so that the row starts with the 子
    // hour of 23:00: on a 甲子 day 丙子 comes before 乙丑.
    const [, ...pillars] = this.lunar.hourPillars;
    const [night, ...others] = [pillars.at(-1), ...pillars.slice(0, -1)];
    return [night, ...others].flatMap(pillar => {
      // When no pillars are left, `at(-1)` gives undefined, which is skipped here so that the list
      // stays empty.
      if (!pillar) return [];
      const isLucky = dutyGodPath(hourDutyGod(pillar)) === '黄道';
      return { ganzhi: pillar.hourGanzhi, luck: isLucky ? '吉' : '凶' };
    });
  }
}

function orNone(names: readonly string[]): readonly string[] {
  return names.length > 0 ? names : ['无'];
}
