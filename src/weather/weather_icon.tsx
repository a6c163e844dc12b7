import type { CSSProperties } from 'react';
import { conditionPictures, pictureOfCondition } from './condition_pictures.ts';

/** Of a condition's picture, as the forecast names it: "qing". Undefined for names without one. */
export function weatherIconAddress(name: string): string | undefined {
  return conditionPictures[name];
}

interface WeatherIconProps {
  /** As the forecast names it: "qing". */
  readonly name: string;
  /** As a text beside it would be; it grows with the user's text size. */
  readonly size: number;
  /** Where no text beside it tells the condition. */
  readonly label?: string;
  readonly isNight?: boolean;
}

/** The picture of a condition. Where there is none its room stays empty. */
export function WeatherIcon({ name, size, label = '', isNight = false }: WeatherIconProps) {
  const style: CSSProperties = { width: `${size / 16}rem`, height: `${size / 16}rem`, flex: 'none' };
  const address = pictureOfCondition({ wea: label, weaImg: name, isNight });
  return address ? <img src={address} alt={label} style={style} /> : <span style={style} />;
}
