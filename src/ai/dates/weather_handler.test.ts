import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { Services } from '../../app_state/services.ts';
import { loadCityList } from '../../weather/cities/city_list.ts';
import { CityWeather, DayForecast } from '../../weather/service/city_weather.ts';
import { WeatherPlaces } from '../../weather/service/weather_places.ts';
import { WeatherService, weatherServiceKey } from '../../weather/service/weather_service.ts';
import { shownAnswer } from './fixtures/shown_answer.ts';
import { matchCity } from './match_city.ts';
import { queryWeather } from './weather_handler.ts';

test.each([
  ['北京市天气', '北京 北京 北京'],
  ['温州市', '浙江 温州 温州'],
  ['温县', '河南 焦作 温县'],
  ['河南洛阳', '河南 洛阳 洛阳'],
  ['海南', '海南 海口 海口'],
  ['南京鼓楼', '江苏 南京 鼓楼'],
  ['苏州工业园', '江苏 苏州 苏州'],
  ['河南', '河南 郑州 登封'],
  ['dalian', '辽宁 大连 大连'],
  ['东京', ''],
  ['柏林', ''],
  ['旧金山', ''],
  ['多伦多', ''],
  ['天气', ''],
])('the city that people call %s: %s', async (name, expected) => {
  const all = await loadCityList();
  const saved = all.filter(({ cityZh }) => cityZh === '登封');
  const city = matchCity(name, { saved, all, position: null });
  expect(city ? `${city.provinceZh} ${city.leaderZh} ${city.cityZh}` : '').toBe(expected);
});

test('the weather of a place and its days', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice();
  let isOnline = true;
  const weather = new WeatherService({
    ...device,
    places: new WeatherPlaces(device.preferences),
    async ask({ city }) {
      if (!isOnline) throw new Error('offline');
      const days = ['2027-01-06', '2027-01-07'].map(date => new DayForecast({ date, wea: '晴' }));
      return new CityWeather(city?.cityZh ?? '', '', '', days);
    },
  });
  const services = new Services().provide(weatherServiceKey, weather);
  const answerTo = (city: string, ...target_dates: string[]) =>
    shownAnswer(queryWeather, { city, target_dates }, { services });
  const link = '去看看天气预报 weather';

  // The user has not chosen a place yet, and the device does not know where it is.
  expect(await answerTo('')).toEqual(['暂时无法获取天气数据，请稍后重试。', link]);
  expect(await answerTo('东京')).toEqual(['没有找到「东京」的天气预报，现在只能查询国内城市。']);
  const [sent = '', ...rows] = await answerTo('上海', '2027-01-07', '2027-01-07', '');
  expect(JSON.parse(sent.slice('query-weather '.length))).toMatchObject({
    city: '上海',
    requested_city: '上海',
    requested_dates: ['2027-01-07'],
    available_dates: ['2027-01-06', '2027-01-07'],
    days: [{ date: '2027-01-07', wea: '晴' }],
  });
  expect(rows).toEqual([`${link} 2027-01-07`]);
  expect(await answerTo('上海', '2027-03-01')).toEqual([
    '上海 当前可查询的天气范围是 2027-01-06 到 2027-01-07，请换一个更近的日期再试。',
  ]);

  const [shanghai] = (await loadCityList()).filter(({ cityZh }) => cityZh === '上海');
  if (shanghai) weather.addCity(shanghai);
  await weather.load(weather.activeSourceId);
  isOnline = false;
  for (const place of ['', '上海市'])
    expect(await answerTo(place)).toEqual([expect.stringContaining('晴'), `${link} 2027-01-06`]);
  await expect(answerTo('北京')).rejects.toThrow('暂时无法获取天气数据');
});
