import { textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { CityWeather } from '../../weather/service/city_weather.ts';
import { weatherServiceKey } from '../../weather/service/weather_service.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { contextualInput } from '../conversation/contextual_input.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { rememberAnswer } from '../dates/answer_steps.ts';
import { findCity, findWeather } from '../dates/weather_handler.ts';
import { calendarCategoriesForAi } from '../items/calendar_categories.ts';
import { eventImportCard } from '../items/event_list_import.ts';
import { progressTextFor } from '../routing/progress_texts.ts';
import { readBusyTimes } from './busy_times.ts';
import { describeFallbackSlots } from './fallback_slots.ts';
import { checkPlanSuggestions, describePlanCheckReport } from './plan_checks.ts';
import { type PlannedEvent, planText, readPlan } from './planned_events.ts';
import { weatherForDays } from './weather_for_days.ts';

/** Proposes events for the free time. Nothing is stored before the user has confirmed the card. */
export const planEvent: ActionHandler = async request => {
  const { services, question, context, askedAt } = request;
  request.showProgress('planEvent');
  await services.get(agendaItemsKey).whenLoaded();
  const weather = await weatherForPlan(request);
  const body = {
    ...contextualInput(question + textOfMeantItems(request), context),
    calendarData: JSON.stringify(
      truncateItemsForService(context.candidateMaps, { maxFieldChars: 500 }).items,
    ),
    calendarCategories: JSON.stringify(calendarCategoriesForAi(services)),
    ...(weather && { weatherData: JSON.stringify(weatherForDays(weather)) }),
  };
  const answer = await request.showAnswer('plan-schedule', body, soFar => shownPlan(readPlan(soFar).events));
  const { events, suggestCategoryId } = readPlan(answer);
  if (events.length === 0) return request.addAssistantText('未识别到有效的日程数据。');

  const { first, last } = daysToCheck(events, askedAt);
  const busy = await readBusyTimes(services, first, last);
  const { kept, rejected, warned } = checkPlanSuggestions(events, busy, question);
  const slots =
    kept.length === 0 ? describeFallbackSlots({ input: question, now: askedAt, busy, rejected }) : '';
  const report = [describePlanCheckReport({ rejected, warned }), slots].filter(Boolean);
  const text = [shownPlan(events).trimEnd(), ...report].join('\n\n');
  request.addMarkdownMessage(text);
  if (kept.length === 0) {
    const note =
      '这次生成的安排没有通过本地校验，我已经把冲突和可用空档写在上面了。你也可以直接告诉我优先级或更明确的时间范围。';
    return request.addCard({ kind: 'text', text: note });
  }
  const proposed = kept.map(({ event }) => event);
  const relatedIds = proposed.map(({ id }) => id);
  rememberAnswer(request, text, '规划结果', { relatedIds, targetEntityType: 'calendar_event' });
  request.addCard({ ...eventImportCard(services, proposed, suggestCategoryId), isPlan: true });
};

function shownPlan(events: readonly PlannedEvent[]): string {
  return events.length > 0 ? `${progressTextFor('planEvent')}\n${planText(events)}` : '';
}

/** The weather of the place that the plan is for, else of the one that the app shows. */
async function weatherForPlan({ services, intent, askedAt }: ActionRequest): Promise<CityWeather | null> {
  const service = services.get(weatherServiceKey);
  const name = textForm(intent.fields.city)?.trim();
  const city = name ? await findCity(service, name) : null;
  const weather = city && (await findWeather(service, city, askedAt).catch(() => null));
  return weather ?? service.currentCityWeather;
}

/** The items that the user speaks of, as a text for the service. All others go along anyway. */
function textOfMeantItems({ intent, context }: ActionRequest): string {
  if ((intent.contextMinutes ?? 0) < 1 || context.candidates.length === 0) return '';
  return `\n 上下文数据：${context.candidates.map(formatContextEventForPlan).join('；')}`;
}

function formatContextEventForPlan(item: AgendaItem): string {
  const [start, end] = [item.deviceStart(), item.deviceEnd()].map(time =>
    time ? time.asWall().toIso().replace('T', ' ') : '',
  );
  return `${item.title}（${start}~${end}${item.location === null ? '' : `，地点：${item.location}`}）`;
}

const usualDays = 30;
/** How many days ahead a plan is checked. Further on, the calendar is still empty. */
const mostDays = 400;

/** The days to check a plan against. Those around it tell the user's usual hours. */
function daysToCheck(events: readonly PlannedEvent[], now: DateTime) {
  const times = events.flatMap(({ start, end }) => [start, end].filter(time => time !== null));
  const days = times.map(time => time.daysSince(now)).filter(day => Math.abs(day) < mostDays);
  return {
    first: now.date.addDays(Math.min(0, ...days)),
    last: now.date.addDays(Math.max(usualDays, ...days) + 1),
  };
}
