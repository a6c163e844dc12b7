import type { Condition } from '../service/city_weather.ts';

const unknown: Condition = { wea: '', weaImg: '' };

/**
 * The conditions by the codes of the World Meteorological Organization, as far as forecasts use them. The higher, the
 * worse.
 */
const conditions: Readonly<Record<number, readonly [wea: string, weaImg: string]>> = {
  0: ['晴', 'qing'],
  1: ['晴', 'qing'],
  2: ['多云', 'yun'],
  3: ['阴', 'yin'],
  45: ['雾', 'wu'],
  48: ['冻雾', 'wu'],
  51: ['毛毛雨', 'yu'],
  53: ['毛毛雨', 'yu'],
  55: ['小雨', 'yu'],
  56: ['冻雨', 'yu'],
  57: ['冻雨', 'yu'],
  61: ['小雨', 'yu'],
  63: ['中雨', 'yu'],
  65: ['大雨', 'yu'],
  66: ['冻雨', 'yu'],
  67: ['冻雨', 'yu'],
  71: ['小雪', 'xue'],
  73: ['中雪', 'xue'],
  75: ['大雪', 'xue'],
  77: ['米雪', 'xue'],
  80: ['阵雨', 'yu'],
  81: ['阵雨', 'yu'],
  82: ['强阵雨', 'yu'],
  85: ['阵雪', 'xue'],
  86: ['强阵雪', 'xue'],
  95: ['雷阵雨', 'lei'],
  96: ['雷阵雨伴有冰雹', 'bingbao'],
  99: ['雷阵雨伴有冰雹', 'bingbao'],
};

export function conditionOf(code: number | null | undefined): Condition {
  const found = conditions[code ?? -1];
  return found ? { wea: found[0], weaImg: found[1] } : unknown;
}
