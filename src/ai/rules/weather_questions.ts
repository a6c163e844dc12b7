/*
 * Answers weather questions in two steps: one reads the place and the dates out of the question,
 * the other puts the forecast sent for them into words. The place is searched for in the text that
 * remains once the named times are taken out. The description has a line for each forecast day and
 * then advice, which depends on what the question mentions as well as on the weather.
 */
import cityLines from '../../../assets/cities.tsv?raw';
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { zonesOfPlace } from '../../calendar_core/time/zone_places.ts';
import { readCities } from '../../weather/cities/city_list.ts';
import { DayForecast } from '../../weather/service/city_weather.ts';
import { readSpans } from '../words/named_spans.ts';
import { withoutSpans } from '../words/without_spans.ts';
import type { Question } from './question.ts';
import { sentObject, sentObjects } from './sent_data.ts';

const cities = new Set(
  readCities(cityLines).flatMap(({ cityZh, leaderZh, provinceZh }) => [cityZh, leaderZh, provinceZh]),
);
/** Places abroad count, too, though they have no forecast: whoever asks for 东京 does not want that of home. */
const isPlace = (name: string) => cities.has(name) || zonesOfPlace(name).length > 0;
const longestPlace = 8;

/** Words around the name of a place. 比如 is also a county in Tibet. */
const otherWords =
  /^(?:我们|咱们?|请问|帮我|麻烦|查查?|看看?|问问?|一下|想|要|知道|告诉我|那边?|这边?|这里|外面|当地|本地|现在|今晚|今早|早上|上午|中午|下午|晚上|夜里|出门|出去|出差|旅游|比如|说|去|到|在|的|会|能|是|有|和|,|、|:|。)+/;

/** The first place that a text names: a known one, or whatever stands before the weather. */
export function placeIn(text: string): string | undefined {
  // Each position is tried in turn, first skipping filler words and then testing the longest name
  // first, so that a short name does not win over a longer one starting at the same spot. In
  // 我们去北京玩 the filler takes three characters, 北京玩 fails, and 北京 is found if it is a known place.
  for (let at = 0; at < text.length; at++) {
    const words = otherWords.exec(text.slice(at))?.[0].length ?? 0;
    for (let length = longestPlace; length > 1; length--) {
      const name = text.slice(at + words, at + words + length);
      // Near the end of the text the slice comes out shorter than asked; the length check skips
      // it, as a later round tests the same name.
      if (name.length === length && isPlace(name)) return name;
    }
  }
  // No known place: take the Chinese characters before the weather word, without leading filler.
  // 火星的天气 gives 火星. Just two to five characters count as a name.
  const [, before = ''] = /^([一-龥]+?)的?(?:天气|气温|温度|空气)/.exec(text.replace(otherWords, '')) ?? [];
  return before.length > 1 && before.length < 6 ? before : undefined;
}

/** How many days forecasts reach ahead. */
const mostDays = 15;

export function parseWeatherQuery({ text, now }: Question): object {
  const today = now.date;
  const spans = readSpans(text, today);
  // A question for the recent days, or one that asks when without naming a time, covers seven days
  // from today on.
  const isOpen = /最近|近期/.test(text) || (/什么时候|哪天|几时/.test(text) && spans.length === 0);
  const asked = isOpen ? [{ first: today, last: today.addDays(6) }] : spans;
  const dates = asked.flatMap(({ first, last }) => {
    // A span that has begun but is not over starts today: asked on a Wednesday, Monday to Sunday
    // gives 4 + 1 = 5 dates. A span wholly in the past keeps its own start.
    const start = first.isBefore(today) && !last.isBefore(today) ? today : first;
    const count = Math.min(last.daysSince(start) + 1, mostDays);
    return Array.from({ length: count }, (_, index) => start.addDays(index).formatDateKey());
  });
  const rest = withoutSpans(text, spans, ',');
  const city = placeIn(rest);
  // Without a place there is no city key at all, and without a date today is asked for.
  return { ...(city && { city }), target_dates: dates.length > 0 ? dates : [today.formatDateKey()] };
}

/** Describes the days that were asked for, a line for each, and what they mean for the user's plans. */
export function describeWeather({ text }: Question, { weatherData }: JsonObject): string | undefined {
  const data = sentObject(weatherData);
  const city = String(data.city ?? '');
  const days = sentObjects(data.days).map(day => DayForecast.fromJson(day, city));
  if (days.length === 0) return undefined;
  const lines = days.map(day => `- ${dateOf(day)}：${conditionsOf(day)}`);
  // Advice can be an empty text, which the filter drops so that no blank paragraph is left.
  return [`**${city}**`, lines.join('\n'), ...adviceFor(text, days)].filter(Boolean).join('\n\n');
}

function dateOf({ date }: DayForecast): string {
  const day = DateTime.parse(date);
  return day ? dayText(day) : date;
}

function conditionsOf(day: DayForecast): string {
  // The lower temperature, tem2, comes first. Unless both are there, neither is shown.
  const temperature = day.tem1 && day.tem2 ? `${withUnit(day.tem2)} 至 ${withUnit(day.tem1)}` : '';
  const wind = [day.win[0], day.winSpeed].filter(Boolean).join(' ');
  const air = day.airLevel && `空气${day.airLevel}`;
  return [weatherOf(day), temperature, wind, air].filter(Boolean).join('，');
}

function withUnit(degrees: string): string {
  // The unit is added just where the text ends in a digit, so a value that brings its own unit
  // does not get a second one.
  return /\d$/.test(degrees) ? `${degrees}℃` : degrees;
}

/**
 * Day and night are joined where they differ, as in 多云转小雨. The advice tests this joined text, so
 * rain at night makes the day a wet one.
 */
function weatherOf({ wea, weaDay, weaNight }: DayForecast): string {
  const [day, night] = [weaDay || wea, weaNight];
  return night && night !== day ? `${day}转${night}` : day;
}

/**
 * The order of the checks decides: a question that mentions both clothes and going out gets advice
 * on clothes alone. Unasked, rain is mentioned only if some day is wet.
 */
function adviceFor(text: string, days: readonly DayForecast[]): readonly string[] {
  const wetDays = days.filter(day => /[雨雪雹]/.test(weatherOf(day)));
  const rain = wetDays.length > 0 ? `${datesOf(wetDays)}有雨雪，出门记得带伞。` : '没有雨雪，不用带伞。';
  if (/穿|衣|冷|热|几度|多少度/.test(text)) return [clothesFor(days)];
  if (/出去|出门|出行|适合|户外|爬山|跑步|骑|玩|洗车|晒|钓鱼|野餐|露营|散步|打球/.test(text)) {
    const goodDays = days.filter(isGoodOutside);
    if (goodDays.length === 0) return [`${datesOf(days)}不太适合户外活动，建议换个日子或安排在室内。`];
    return [`${datesOf(goodDays)}适合户外活动。`, ...(wetDays.length > 0 ? [rain] : [])];
  }
  return wetDays.length > 0 || /雨|雪|伞/.test(text) ? [rain] : [];
}

function datesOf(days: readonly DayForecast[]): string {
  return days.map(dateOf).join('、');
}

function isGoodOutside(day: DayForecast): boolean {
  const [highest, wind] = [Number.parseInt(day.tem1, 10), Number.parseInt(day.winSpeed, 10)];
  // Comparing with NaN is false, so a temperature or wind that cannot be read does not rule a day
  // out. A range such as 3-4级 counts as 3.
  const isMild = !(highest < -5 || highest > 35 || wind > 5);
  return isMild && !/[雨雪雾霾沙雹]/.test(weatherOf(day)) && !day.airLevel.includes('污染');
}

/** What to wear, by the lowest temperature. */
const clothes: readonly (readonly [least: number, text: string])[] = [
  [24, '短袖就够了'],
  [17, '穿长袖或薄外套'],
  [10, '穿外套或毛衣'],
  [3, '穿厚外套或薄羽绒服'],
  [-99, '穿羽绒服，注意保暖'],
];

/**
 * The limits fall from top to bottom, so the first one reached is the right one: 12 misses 24 and
 * 17 and stops at 10. With no readable temperature the minimum is Infinity, and the result is
 * empty.
 */
function clothesFor(days: readonly DayForecast[]): string {
  const lowest = Math.min(...days.map(day => Number.parseInt(day.tem2, 10)).filter(Number.isFinite));
  const [, text] = clothes.find(([least]) => lowest >= least) ?? [];
  return text && Number.isFinite(lowest) ? `最低 ${lowest}℃，建议${text}。` : '';
}
