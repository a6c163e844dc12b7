/*
 * Tests the weather service together with the stored places, on a test device whose clock and
 * position the tests set themselves. No forecast is fetched: what the service asks lands in
 * `questions` and stays open until a test ends it through `answer`, so a test decides which reply
 * comes late, empty or not at all. The device, the queue, the places and the service are shared
 * variables. The first two are renewed before each test, the others only by `open`, which a test
 * must call before it uses them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { PositionAnswer } from '../../platform/position.ts';
import type { PreferenceChanges } from '../../platform/preferences.ts';
import { CityWeather, DayForecast } from './city_weather.ts';
import type { SavedWeatherCity } from './saved_weather_city.ts';
import { WeatherPlaces } from './weather_places.ts';
import { type AskWeather, WeatherService } from './weather_service.ts';

const minute = 60_000;
/** A city whose id is its name. */
const city = (name: string): SavedWeatherCity => ({
  ...{ id: name, cityZh: name, cityEn: '', provinceZh: '', provinceEn: '', leaderZh: '', leaderEn: '' },
  ...{ lat: '30', lon: '120' },
});
const home = { latitude: 39.9, longitude: 116.4 };
/** Places 800 m and 1.2 km north of home. */
const nearby = { latitude: 39.9072, longitude: 116.4 };
/**
 * 0.0108 degrees of latitude, at about 111 km each, are 1.2 km. That is beyond the 1,000 m from
 * which the service takes over a new position, while the 0.0072 degrees of `nearby` stay below it.
 */
const farther = { latitude: 39.9108, longitude: 116.4 };

let device: TestDevice;
/** Questions that are not answered yet. */
let questions: { readonly about: string; readonly end: (weather: CityWeather | Error) => void }[];
let places: WeatherPlaces;
let weather: WeatherService;

beforeEach(async () => {
  // The service logs each empty or failed answer, which many tests here cause on purpose.
  for (const level of ['info', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  device = await createTestDevice();
  questions = [];
});
afterEach(async () => {
  // Writes that are still under way need the device, so they end before it is disposed of.
  await places.finishWrites();
  await device.dispose();
});

/**
 * The abort signal is not used. A question therefore stays in the queue after the service has
 * stopped waiting, and can still be answered too late.
 */
const ask: AskWeather = ({ city, latitude }) =>
  new Promise((resolve, reject) => {
    const end = (answer: CityWeather | Error) => (answer instanceof Error ? reject(answer) : resolve(answer));
    questions.push({ about: city?.cityZh ?? `${latitude}`, end });
  });

async function open(stored: PreferenceChanges = {}): Promise<void> {
  // The service reads the last weather in its constructor, so the preferences must be there before
  // it is made. Without an argument nothing is added, and `reopen` finds what was saved earlier.
  await device.preferences.write(stored);
  places = new WeatherPlaces(device.preferences);
  weather = new WeatherService({ ...device, places, ask });
}

async function reopen(): Promise<void> {
  await places.finishWrites();
  device = await device.reopen();
  await open();
}

/** Waits until all that needs no answer has happened. */
const settle = () => new Promise(resolve => setTimeout(resolve, 5));

/** Answers the first question about this place: with the hour, with no days, or not. */
async function answer(about: string, how: 'fully' | 'emptily' | 'badly' = 'fully'): Promise<void> {
  // Some questions are only asked after the position has been read, so the queue may fill a little
  // later than the call that caused it.
  await settle();
  const index = questions.findIndex(question => question.about === about);
  const [question] = questions.splice(index, 1);
  const { now } = device.clock;
  // The temperature is the hour of answering, not of asking. "上海 9" thus also tells which of
  // several answers is shown.
  const today = new DayForecast({ date: now.formatDateKey(), tem: String(now.hour) });
  question?.end(
    how === 'badly' ? new Error('429') : new CityWeather(about, '', '', how === 'fully' ? [today] : []),
  );
  await settle();
}

/** The weather that all see, with its hour: "上海 9". */
function shown(): string | null {
  const day = weather.dayForecast(device.clock.now);
  return day && `${weather.currentCityWeather?.city} ${day.tem}`;
}

/** The preferences with these cities. One without a name cannot be read. */
const savedCities = (...names: readonly string[]) => ({
  weather_saved_cities_v2: JSON.stringify(names.map(name => name && city(name))),
});
const knownPosition = { weather_device_lat: '39.9', weather_device_lng: '116.4' };

test.each<[string, PreferenceChanges, PositionAnswer | null, string]>([
  ['a new user is asked nothing, and nobody else is', {}, null, 'current pending:'],
  ['a position that was allowed before is enough', {}, home, 'current granted: 39.9'],
  ['a refusal that was taken back', { weather_gate_status: 'denied' }, home, 'current granted: 39.9'],
  ['a device without a position', { weather_gate_status: 'granted' }, 'none', 'current granted:'],
  ['a chosen city stays, wherever the device is', savedCities('上海'), home, 'city:上海 pending: 上海'],
  [
    'where the device was last is asked at once',
    { ...savedCities('上海'), ...knownPosition, weather_use_device_location: true },
    'none',
    'current granted: 39.9',
  ],
  ['half a position is none', { weather_device_lat: '39.9' }, null, 'current pending:'],
  [
    'the last city for a number that is too high',
    { ...savedCities('北京', '上海', '广州'), weather_selected_city_index: 7 },
    null,
    'city:广州 pending: 广州',
  ],
  [
    'a city that cannot be read costs only itself',
    { ...savedCities('', '北京', '上海'), weather_selected_city_index: 2 },
    null,
    'city:上海 pending: 上海',
  ],
])('start: %s', async (_, stored, position, expected) => {
  // Null in the table is a device that has not allowed its position; 'none' is one that allows it
  // but has no position to give.
  Object.assign(device.positions, { answer: position ?? 'refused', isAllowed: position !== null });
  await open(stored);
  // Awaiting this would hang in the rows with a question, since nobody answers here.
  void weather.refresh();
  await settle();
  const asked = questions.map(({ about }) => ` ${about}`).join('');
  expect(`${weather.activeSourceId} ${weather.gateStatus}:${asked}`).toBe(expected);
});

test('a late answer is that of its own city only, also after a restart', async () => {
  await open();
  weather.addCity(city('北京'));
  weather.addCity(city('上海'));
  await answer('上海');
  expect(shown()).toBe('上海 9');
  // The question from `addCity` is still open. Choosing 北京 again joins it instead of asking twice,
  // and until it is answered there is nothing to show.
  weather.choose('city:北京');
  expect(shown()).toBeNull();
  weather.choose('city:上海');
  await answer('北京');
  expect(shown()).toBe('上海 9');
  expect(weather.weatherOf('city:北京')?.city).toBe('北京');

  // Only weather that is shown gets saved. The answer for 北京 came while 上海 was chosen, so after
  // the restart it is unknown again.
  await reopen();
  expect(shown()).toBe('上海 9');
  weather.choose('city:北京');
  expect(shown()).toBeNull();
  weather.choose('city:上海');
  // Fifteen hours after 9 o'clock the next day has begun, and weather of the day before is not
  // taken up at the start.
  device.clock.instant += 15 * 60 * minute;
  await reopen();
  expect(weather.currentCityWeather).toBeNull();
});

test('the last weather stays until there is newer weather of the same place', async () => {
  await open(savedCities('上海'));
  void weather.refresh();
  await answer('上海');
  const revision = weather.weatherRevision.value;
  for (const how of ['emptily', 'badly'] as const) {
    // Without force nothing would be asked, since the weather is only moments old.
    void weather.refresh({ force: true });
    expect(weather.isLoading('city:上海')).toBe(true);
    await answer('上海', how);
    expect(weather.isLoading('city:上海')).toBe(false);
  }
  void weather.refresh({ force: true });
  // This reaches the 15 seconds after which the service gives up. The question itself stays in the
  // queue and is answered below, when nobody waits for it.
  device.clock.advance(15_000);
  await settle();
  expect(weather.isLoading('city:上海')).toBe(false);
  await answer('上海');
  // The hour would still be 9 if the late answer had been taken. The revision is the proof, as a
  // new answer for the shown place would have raised it.
  expect([shown(), weather.weatherRevision.value]).toEqual(['上海 9', revision]);
});

// The numbers are the minutes that pass, then the open questions after `refresh` and after
// `refreshIfOld`. Both limits are inclusive: 10 minutes are still fresh, 120 are already old.
test.each([
  ['fresh for ten minutes', 10, 0, 0],
  ['old after that for who comes back', 11, 1, 0],
  ['old after two hours for who is there', 120, 1, 1],
  ['old on the next day', 15 * 60 + 1, 1, 1],
])('weather is %s', async (_, minutes, whenBack, whileThere) => {
  await open(savedCities('上海'));
  void weather.refresh();
  await answer('上海');
  // As after sleep, no timer has run.
  device.clock.instant += minutes * minute;
  // This goes first, because `refresh` would ask in the same cases and hide whether this call did.
  // Where both ask, the second joins the open request, so the count is 1 and not 2.
  void weather.refreshIfOld();
  expect(questions).toHaveLength(whileThere);
  void weather.refresh();
  expect(questions).toHaveLength(whenBack);
});

test('who moves sees the last weather until that of the new place is there', async () => {
  device.positions.isAllowed = true;
  device.positions.answer = home;
  await open(knownPosition);
  void weather.refresh();
  await answer('39.9');
  expect([shown(), questions.length]).toEqual(['39.9 9', 0]);

  device.positions.answer = nearby;
  // 800 m are too little: the stored position stays that of home, and its weather is still fresh.
  await weather.refresh();
  await settle();
  expect(questions).toHaveLength(0);

  device.clock.instant += 60 * minute;
  void weather.refresh({ force: true });
  device.positions.answer = farther;
  await settle();
  void weather.refresh();
  await settle();
  expect(questions.map(({ about }) => about)).toEqual(['39.9', '39.9108']);
  // It is 10 o'clock by now, but this request was replaced by that of the new place and its answer
  // is dropped. So the old text with 9 stays, and loading goes on.
  await answer('39.9');
  expect([shown(), weather.isLoading('current')]).toEqual(['39.9 9', true]);
  await answer('39.9108');
  expect([shown(), weather.isLoading('current')]).toEqual(['39.9108 10', false]);
});

test.each<[PositionAnswer, string, string]>([
  ['refused', 'permissionDenied permissionDenied', 'denied'],
  ['refusedForGood', 'permissionDenied permissionDeniedForever', 'denied'],
  ['none', 'failed failed', 'granted'],
])('without a position (%s) the chosen city stays', async (position, results, gate) => {
  await open();
  weather.addCity(city('上海'));
  await answer('上海');
  device.positions.answer = position;
  const request = () => weather.requestDeviceLocation();
  // The two requests run one after the other. The first refusal sets the gate to denied, and only
  // a second one that finds it so may report `permissionDeniedForever`.
  expect(`${await request()} ${await request()}`).toBe(results);
  expect(weather.choose('current')).toBe(false);
  expect([weather.activeSourceId, shown(), weather.gateStatus]).toEqual(['city:上海', '上海 9', gate]);
});

test('当前位置 is chosen when there is a position, unless the user has chosen a city meanwhile', async () => {
  await open(savedCities('上海', '北京'));
  device.positions.answer = home;
  const request = weather.requestDeviceLocation();
  // The position is still being read. Its answer is kept, but the choice has changed since the
  // request began, so 北京 stays.
  weather.choose('city:北京');
  expect([await request, weather.activeSourceId]).toEqual(['granted', 'city:北京']);
  expect([await weather.requestDeviceLocation(), weather.activeSourceId]).toEqual(['granted', 'current']);
});

test('who removes 当前位置 while its position is read keeps it to himself', async () => {
  device.positions.isAllowed = true;
  device.positions.answer = farther;
  await open({ ...savedCities('上海'), ...knownPosition, weather_use_device_location: true });
  void weather.refresh();
  // The removal comes before the position is there. When it arrives, the chosen place is 上海, and
  // the service drops it before storing anything.
  weather.removeSource('current');
  await settle();
  expect(weather.position).toBeNull();
});

const listed = () =>
  weather.sources.map(({ id }) => (id === weather.activeSourceId ? `[${id}]` : id)).join(' ');

test('places are added, moved and removed, and are the same after a restart', async () => {
  // The stored order names an unknown city, names 上海 twice and lacks 北京. The first two are skipped
  // and 北京 goes to the end.
  await open({
    ...savedCities('北京', '上海'),
    weather_source_order_v1: '["city:上海","city:?","city:上海","current"]',
  });
  expect(listed()).toBe('city:上海 current [city:北京]');
  // The second number is the index after the move: 上海 goes from 0 to 2, and the other two move up.
  weather.reorderSources(0, 2);
  expect(listed()).toBe('current [city:北京] city:上海');
  expect(weather.removeSource('current')).toBe(true);
  weather.reorderSources(0, 1);
  expect(listed()).toBe('city:上海 [city:北京]');
  expect(weather.removeSource('city:北京')).toBe(true);
  expect(listed()).toBe('[city:上海]');
  expect(weather.removeSource('city:上海')).toBe(false);

  for (const name of ['广州', '成都', '西安', '哈尔滨']) expect(weather.addCity(city(name))).toBe(true);
  await reopen();
  const full = 'city:上海 city:广州 city:成都 city:西安 [city:哈尔滨]';
  expect(listed()).toBe(full);
  // Five cities are the most. 当前位置 does not count among them, so it can still join the full list
  // below.
  expect([weather.addCity(city('北京')), listed()]).toEqual([false, full]);
  // 当前位置 comes back where it was.
  device.positions.answer = home;
  await weather.requestDeviceLocation();
  expect(listed()).toBe('[current] city:上海 city:广州 city:成都 city:西安 city:哈尔滨');
});
