import type { JsonObject } from '../../base/text/json_object.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { weatherServiceKey } from '../../weather/service/weather_service.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { rememberAnswer } from '../dates/answer_steps.ts';
import { readAiTime } from '../items/read_drafts.ts';
import { readBusyTimes } from './busy_times.ts';
import { briefEntryMap } from './conflicts.ts';
import { stripCodeFence } from './strip_code_fence.ts';
import { weatherForDays } from './weather_for_days.ts';

/** Questions about free time, which can be answered for an empty week, too. */
const freeTime = /[有没得]空|空[闲档着余]|闲|有(?:没有)?时间|没[事安]/;
/** A year has many items. Of most of them only title and time are sent. */
const limits = { maxFieldChars: 500, maxItems: 3000, maxTotalBytes: 500_000 };

/** Tells where the time went, or when some is left. */
export const summarizeEvent: ActionHandler = async request => {
  const { services, context, question } = request;
  request.showProgress('summarizeEvent');
  await services.get(agendaItemsKey).whenLoaded();
  const { candidates, candidateMaps } = context;
  if (candidates.length === 0 && !freeTime.test(question))
    return request.addAssistantText('AI无法生成总结，因为没有找到可用的日程数据。');
  const busy = await busyMaps(request);
  const busyIds = new Set(busy.map(({ id }) => id));
  const others = candidateMaps.filter(({ id }) => !busyIds.has(id));
  const { items: sent } = truncateItemsForService([...busy, ...others], limits);
  const weather = services.get(weatherServiceKey).currentCityWeather;
  const body = {
    calendarData: JSON.stringify(sent),
    weatherData: JSON.stringify(weather && weatherForDays(weather)),
  };
  const answer = await request.showAnswer('summarize-schedule', body, stripCodeFence, { holds: 'charts' });
  const firstLeftOut = busy[sent.length];
  if (firstLeftOut) {
    const day = String(firstLeftOut.start).slice(0, '2027-01-06'.length);
    request.addCard({ kind: 'text', text: `这段时间的安排很多，上面只算到 ${day}。可以分几段来问。` });
  }
  rememberAnswer(request, stripCodeFence(answer), '日程总结', { relatedIds: candidates.map(({ id }) => id) });
};

/**
 * All that takes time in the period that was asked for. Other requests get fewer items; here the last days of a full
 * week would look free.
 */
async function busyMaps({ services, intent }: ActionRequest): Promise<readonly JsonObject[]> {
  const [first, last] = [readAiTime(intent.startDate), readAiTime(intent.endDate)];
  const busy = first && last ? await readBusyTimes(services, first, last) : [];
  return busy.map(entry => {
    const { id, title, start, end } = briefEntryMap(entry);
    return { id, title, start, end };
  });
}
