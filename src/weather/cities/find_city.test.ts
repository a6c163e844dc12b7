import { beforeAll, expect, test } from 'vitest';
import type { SavedWeatherCity } from '../service/saved_weather_city.ts';
import { loadCityList } from './city_list.ts';
import { matchCityByName, nearestCity, searchCities } from './find_city.ts';
import { pickHotCities } from './hot_cities.ts';

let cities: readonly SavedWeatherCity[] = [];
beforeAll(async () => {
  cities = await loadCityList();
});

const nameOf = (city: SavedWeatherCity | null) =>
  city && `${city.cityZh} ${city.leaderZh} ${city.provinceZh}`;
const inChangchun = { latitude: 43.88, longitude: 125.32 };
const inXuzhou = { latitude: 34.26, longitude: 117.2 };
const inOsaka = { latitude: 34.69, longitude: 135.5 };

test.each([
  ['西安', '西安 西安 陕西'],
  // 西安市 means neither 西安区 of other cities nor 温县.
  ['西安市', '西安 西安 陕西'],
  ['温州市', '温州 温州 浙江'],
  ['海淀区', '海淀 北京 北京'],
  ['BeiJing', '北京 北京 北京'],
  ['taiyuan', '太原 太原 山西'],
  ['内蒙古', '呼和浩特 呼和浩特 内蒙古'],
  ['喀什', '喀什 喀什 新疆'],
  ['.*', undefined],
  ['火星', undefined],
])('who looks for %s finds %s first', (query, expected) => {
  const [first] = searchCities(cities, query);
  expect(first && nameOf(first)).toBe(expected);
});

test('all cities of one name come before the regions of that name', () => {
  expect(searchCities(cities, '朝阳').slice(0, 4).map(nameOf)).toEqual([
    ...['朝阳 北京 北京', '朝阳 长春 吉林', '朝阳 朝阳 辽宁'],
    '双塔 朝阳 辽宁',
  ]);
  expect(searchCities(cities, 'an')).toHaveLength(200);
  expect(pickHotCities(cities)).toHaveLength(43);
});

test.each([
  ['西安市', null, '西安 西安 陕西'],
  ['香港特别行政区', null, '香港 香港 香港'],
  ['恩施土家族苗族自治州', null, '恩施 恩施 湖北'],
  ['朝阳区', null, '朝阳 北京 北京'],
  ['朝阳区', inChangchun, '朝阳 长春 吉林'],
  ['鼓楼', inXuzhou, '鼓楼 徐州 江苏'],
  ['北京', inOsaka, '北京 北京 北京'],
  ['Osaka', inOsaka, null],
  [' ', inXuzhou, null],
])('a forecast that says %s from %o means %s', (name, position, expected) => {
  expect(nameOf(matchCityByName(name, cities, position))).toBe(expected);
});

test('the nearest city is none for who is abroad', () => {
  expect([inXuzhou, inOsaka].map(position => nearestCity(cities, position)?.leaderZh)).toEqual([
    '徐州',
    undefined,
  ]);
});
