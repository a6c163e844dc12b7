import { SkillError } from '../../ai_client/skill_error.ts';
import { isJsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { loadCityList } from '../../weather/cities/city_list.ts';
import type { CityWeather } from '../../weather/service/city_weather.ts';
import type { SavedWeatherCity } from '../../weather/service/saved_weather_city.ts';
import { type WeatherService, weatherServiceKey } from '../../weather/service/weather_service.ts';
import type { ActionHandler, ActionRequest } from '../conversation/action_request.ts';
import { postNextStepHints } from '../routing/next_step_hints.ts';
import { explainFailure, rememberAnswer } from './answer_steps.ts';
import { matchCity } from './match_city.ts';
import { parseAiDate } from './tool_dates.ts';

interface WeatherQuestion {
  /** The place that the question names; empty for the one that the app shows. */
  readonly asked: string;
  /** The days that were asked about, like "2027-01-06". */
  readonly dates: readonly string[];
}

export const queryWeather: ActionHandler = async request => {
  request.showProgress('queryWeather');
  const { asked, dates } = await readWeatherQuestion(request);
  const service = request.services.get(weatherServiceKey);
  const city = asked === '' ? null : await findCity(service, asked);
  if (asked !== '' && !city) {
    request.addAssistantText(`没有找到「${asked}」的天气预报，现在只能查询国内城市。`);
    return;
  }
  const weather = await findWeather(service, city, request.askedAt);
  if (!weather) {
    const text = '暂时无法获取天气数据，请稍后重试。';
    if (city || service.isPlaceKnown) throw new SkillError('network', text);
    // The weather page asks for the place.
    request.addAssistantText(text);
    leadToWeather(request, null);
    return;
  }

  const place = city?.cityZh || weather.city || '当前位置';
  const days = dates.flatMap(date => weather.days.find(day => day.date === date) ?? []);
  if (days.length === 0) {
    const [first, last] = [weather.days[0], weather.days.at(-1)];
    const range = first && last ? `${first.date} 到 ${last.date}` : '当前暂无可用预报';
    request.addAssistantText(`${place} 当前可查询的天气范围是 ${range}，请换一个更近的日期再试。`);
    return;
  }
  const weatherData = JSON.stringify({
    city: place,
    ...(asked && { requested_city: asked }),
    requested_dates: dates,
    available_dates: weather.days.map(({ date }) => date),
    days: days.map(day => day.toJson()),
  });
  const text = await explainWeatherFailure(request.showAnswer('query-weather', { weatherData }));
  rememberAnswer(request, text, '天气查询');
  leadToWeather(request, parseAiDate(dates[0]));
  postNextStepHints(request, request.intent.nextActions);
};

async function readWeatherQuestion(request: ActionRequest): Promise<WeatherQuestion> {
  const read = await explainWeatherFailure(request.ask('parse-weather-query'));
  const { city, target_dates: list } = isJsonObject(read) ? read : {};
  const dates = (Array.isArray(list) ? list : []).map(date => String(date).trim()).filter(Boolean);
  return {
    asked: textForm(city)?.trim() ?? '',
    dates: dates.length > 0 ? [...new Set(dates)] : [request.askedAt.formatDateKey()],
  };
}

/** Finds a city in China; null for places that have no forecast. */
export async function findCity(
  { sources, position }: WeatherService,
  name: string,
): Promise<SavedWeatherCity | null> {
  const saved = sources.flatMap(({ city }) => city ?? []);
  return matchCity(name, { saved, all: await loadCityList(), position });
}

/** The weather of a city, or without one that of the place that the app shows. */
export async function findWeather(
  service: WeatherService,
  city: SavedWeatherCity | null,
  today: DateTime,
): Promise<CityWeather | null> {
  const id = city ? service.sources.find(source => source.city?.id === city.id)?.id : service.activeSourceId;
  if (city && id === undefined) return service.fetchWeatherSnapshot(city);
  if (id === undefined) return null;
  const isShown = id === service.activeSourceId && service.dayForecast(today) !== null;
  if (!isShown) await service.load(id);
  return service.weatherOf(id);
}

async function explainWeatherFailure<T>(work: Promise<T>): Promise<T> {
  try {
    return await explainFailure('天气查询失败：', work);
  } catch (error) {
    const isOffline = error instanceof SkillError && error.kind === 'network';
    throw isOffline ? new SkillError('network', '网络连接异常，无法获取天气数据。请检查网络后重试。') : error;
  }
}

function leadToWeather(request: ActionRequest, date: DateTime | null): void {
  request.addNavigationLink('去看看天气预报', { destination: 'weather', ...(date && { date }) });
}
