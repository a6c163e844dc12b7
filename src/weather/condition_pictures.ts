import bingbao from '../../assets/images/weather/bingbao.svg?url';
import lei from '../../assets/images/weather/lei.svg?url';
import qing from '../../assets/images/weather/qing.svg?url';
import clearNight from '../../assets/images/weather/qing_ye.svg?url';
import shachen from '../../assets/images/weather/shachen.svg?url';
import wu from '../../assets/images/weather/wu.svg?url';
import xue from '../../assets/images/weather/xue.svg?url';
import yin from '../../assets/images/weather/yin.svg?url';
import yu from '../../assets/images/weather/yu.svg?url';
import yun from '../../assets/images/weather/yun.svg?url';
import cloudyNight from '../../assets/images/weather/yun_ye.svg?url';
import type { Condition } from './service/city_weather.ts';

/** The addresses of the pictures, by the names that the forecast has for them. */
export const conditionPictures: Readonly<Record<string, string>> = {
  bingbao,
  lei,
  qing,
  shachen,
  wu,
  xue,
  yin,
  yu,
  yun,
};

/** Pictures for the night, with the moon in place of the sun. */
const nightPictures: Readonly<Record<string, string>> = { qing: clearNight, yun: cloudyNight };

/** The picture for a condition of which the forecast names none: the first word that is in it counts. */
const namesByWord = {
  雷: 'lei',
  雪: 'xue',
  雨: 'yu',
  阴: 'yin',
  云: 'yun',
  雾: 'wu',
  霾: 'wu',
  晴: 'qing',
};

/** The picture that the forecast names, else one that suits its words. Null where neither is known. */
export function pictureOfCondition({ wea, weaImg, isNight = false }: Condition): string | null {
  const [, suiting = ''] = Object.entries(namesByWord).find(([word]) => wea.includes(word)) ?? [];
  const name = weaImg in conditionPictures ? weaImg : suiting;
  return (isNight && nightPictures[name]) || (conditionPictures[name] ?? null);
}
