import type { DateTime } from '../../../base/time/date_time.ts';
import { blend, type Color, contrastRatio, white } from '../../../ui_common/look/color.ts';
import type { CityWeather } from '../../service/city_weather.ts';

export type WeatherSceneKind =
  | 'clear'
  | 'hot'
  | 'cloudy'
  | 'overcast'
  | 'rain'
  | 'snow'
  | 'hail'
  | 'storm'
  | 'fog'
  | 'defaultType'
  | 'dusty';

export interface WeatherBackdrop {
  readonly kind: WeatherSceneKind;
  /** The colours of the sky, at the top and at the bottom. */
  readonly colors: readonly [Color, Color];
  /** How much black lies over the colours. */
  readonly shade: number;
}

const unknownCondition: WeatherBackdrop = {
  kind: 'defaultType',
  colors: [0xff5f7484, 0xff2f3f4a],
  shade: 0,
};

/** The skies by condition. The first one that fits counts: 雷阵雨 is rain. */
const backdrops: readonly (WeatherBackdrop & { readonly condition: RegExp })[] = [
  { condition: /^(?!.*多云).*晴/, kind: 'clear', colors: [0xff4fc3f7, 0xff014f8a], shade: 0.16 },
  { condition: /热/, kind: 'hot', colors: [0xff7ec8e3, 0xff0d4e8a], shade: 0.18 },
  { condition: /多云/, kind: 'cloudy', colors: [0xff5a9ec0, 0xff1e5874], shade: 0.16 },
  { condition: /阴/, kind: 'overcast', colors: [0xff5e7078, 0xff253038], shade: 0.18 },
  { condition: /雨/, kind: 'rain', colors: [0xff324d5e, 0xff0e1e28], shade: 0.2 },
  { condition: /雪/, kind: 'snow', colors: [0xff9dd4ee, 0xff164a66], shade: 0.24 },
  { condition: /冰雹/, kind: 'hail', colors: [0xff8aafca, 0xff142e44], shade: 0.24 },
  { condition: /雷/, kind: 'storm', colors: [0xff1d2630, 0xff0a1018], shade: 0.08 },
  { condition: /雾/, kind: 'fog', colors: [0xff9cb4bc, 0xff243840], shade: 0.24 },
  { condition: /沙尘/, kind: 'dusty', colors: [0xffcca880, 0xff3e2410], shade: 0.22 },
];

/** The sky of this hour; a cloudy one while the weather is not known. */
export function weatherBackdropFor(weather: CityWeather | null, now: DateTime): WeatherBackdrop {
  return backdropOf(weather?.dayForecast(now)?.valueAt(now).wea ?? '多云');
}

function backdropOf(condition: string): WeatherBackdrop {
  return backdrops.find(backdrop => backdrop.condition.test(condition)) ?? unknownCondition;
}

/** The colours of the sky, the upper one as bright as white texts over it allow. */
export function readableColors({ colors: [top, bottom] }: WeatherBackdrop): readonly [Color, Color] {
  let color = top;
  for (let percent = 1; contrastRatio(white, color) < 4; percent++) color = blend(top, bottom, percent / 100);
  return [color, bottom];
}
