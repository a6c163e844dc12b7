/*
 * Gathers the weather, a summary of coming plans, one countdown and, for the largest size, six
 * short lists into the content of one widget. Countdowns are built once and serve both the
 * headline and their list. The lists reuse the functions behind the other widgets, cut them to the
 * rows there is room for and shorten their times. Every part reads the same input, so all of them
 * agree on the current moment.
 */
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { compactDateKey } from '../../../calendar_core/days/calendar_dates.ts';
import { holidayCategoryId, solarTermCategoryId } from '../../../events/range/builtin_day_key.ts';
import { lastDayOfSpan } from '../../../events/range/item_days.ts';
import { upcomingSummaryText } from '../../../events/range/upcoming_summary_text.ts';
import type { ViewEntry } from '../../../events/range/view_entry.ts';
import { cleanTemperature, currentTemperatureText } from '../../../weather/page/weather_texts.ts';
import { weatherServiceKey } from '../../../weather/service/weather_service.ts';
import type {
  WidgetContentOf,
  WidgetOverviewLists,
  WidgetRow,
  WidgetSpecialDay,
  WidgetWeather,
} from '../kinds/widget_content.ts';
import { shownEntries, upcomingItems } from './calendar_items.ts';
import { anniversaries, birthdays, countdowns, festivals } from './named_days.ts';
import { importantTodos } from './open_todos.ts';
import type { WidgetDataInput } from './widget_data_input.ts';

/** The texts of 聚合信息, and the lists of 聚合总览. */
export function overviewOf(input: WidgetDataInput): Omit<WidgetContentOf<'info'>, 'kind' | 'today'> {
  // Takes the first that is not over in list order, without comparing days. With 考试 at -3 before
  // 旅行 at 12, the headline is 旅行·12天. If all are over the first one stands in, except in the small
  // size, where those are already filtered out.
  const ofCountdowns = countdowns(input);
  // Starred countdowns come first, even when they are over.
  const nearest = ofCountdowns.find(({ days }) => days >= 0) ?? ofCountdowns[0];
  // The lists are costly to gather and are skipped for sizes other than the largest.
  return {
    weather: weatherNow(input),
    summary: summaryOf(input),
    countdown: nearest ? `${nearest.title}·${daysText(nearest)}` : '',
    lists: input.size === 'extraLarge' ? listsOf(input, ofCountdowns) : noLists,
  };
}

function daysText({ days }: WidgetSpecialDay): string {
  // So 0 gives 今天, -3 gives 3天前 and 12 gives 12天.
  if (days === 0) return '今天';
  return days < 0 ? `${-days}天前` : `${days}天`;
}

function weatherNow({ services, now: deviceTime }: WidgetDataInput): WidgetWeather | null {
  const weather = services.get(weatherServiceKey).currentCityWeather;
  // The forecast is looked up by the time in the city, where the date may differ from that of the
  // device. Device time stands in when there is no weather or no time for the city.
  const now = weather?.timeThere(deviceTime) ?? deviceTime;
  const day = weather?.dayForecast(now);
  // Weather without a forecast for the current day counts as no weather at all.
  if (!weather || !day) return null;
  return {
    city: weather.city,
    condition: day.valueAt(now),
    temperature: currentTemperatureText(day, now),
    lowest: cleanTemperature(day.tem2),
    highest: cleanTemperature(day.tem1),
    air: day.airLevel && `空气${day.airLevel}`,
    wind: day.win[0] ?? '',
  };
}

/**
 * Counts today, so the last day asked for is 59 days ahead.
 */
const summaryDays = 60;

/**
 * Entries of these categories are kept out of the summary.
 */
const otherCategories: readonly string[] = [
  ...[holidayCategoryId, solarTermCategoryId, 'default_category_countdown'],
  ...['default_category_record', 'default_category_note'],
];

function summaryOf(input: WidgetDataInput): string {
  const { services, now } = input;
  const entries = shownEntries(input, now.date, now.date.addDays(summaryDays - 1))
    .filter(entry => !entry.completed && isPlanned(entry))
    .map(entry => {
      const { title, start, end, allDay } = entry;
      const { year, month, day } = start;
      const lastDate = Number(compactDateKey(lastDayOfSpan(entry)));
      // An all-day entry has no moment at which it ends, hence null. A timed one without an end
      // counts as ending when it starts.
      return { title, year, month, day, lastDate, endMs: allDay ? null : (end ?? start).instant };
    });
  const hidesEnded = services.get(appSettingsKey).widgetHideEndedItems;
  return upcomingSummaryText(entries, now, { hidesEnded });
}

/**
 * The type is checked as well, since a countdown may be filed under a category that is not in the
 * list.
 */
function isPlanned({ categoryId, specialData }: ViewEntry): boolean {
  return !otherCategories.includes(categoryId) && specialData?.type !== 'countdown';
}

/** How many rows have room. */
const mostRows = 6;

/**
 * One object shared by all contents without lists, so nobody who receives it may change it.
 */
const noLists: WidgetOverviewLists = {
  ...{ agenda: [], todos: [], festivals: [] },
  ...{ birthdays: [], anniversaries: [], countdowns: [] },
};

function listsOf(input: WidgetDataInput, ofCountdowns: readonly WidgetSpecialDay[]): WidgetOverviewLists {
  const rowsOf = (days: readonly WidgetSpecialDay[]) =>
    days.slice(0, mostRows).map((day): WidgetRow => ({ ...day, time: daysText(day) }));
  return {
    agenda: upcomingItems(input)
      .slice(0, mostRows)
      .map(item => ({
        ...item,
        time: Number(item.target.day) > input.now.epochDay ? item.dayLabel : item.time,
      })),
    // There is room for the day alone, without year and time.
    todos: importantTodos(input, mostRows).map(todo => ({
      ...todo,
      time: todo.time.replace(/^\d+年| .*/g, ''),
    })),
    festivals: rowsOf(festivals(input)),
    birthdays: rowsOf(birthdays(input)),
    anniversaries: rowsOf(anniversaries(input)),
    countdowns: rowsOf(ofCountdowns),
  };
}
