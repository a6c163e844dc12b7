import type { CSSProperties } from 'react';
import { conditionPictures, pictureOfCondition } from './condition_pictures.ts';

/**
 * The address of a picture by the name that the forecast has for it, such as "qing". Undefined for names without one.
 */
export function weatherIconAddress(name: string): string | undefined {
  return conditionPictures[name];
}

interface WeatherIconProps {
  /** The name that the forecast has for the picture, such as "qing". */
  readonly name: string;
  /** The size in pixels beside text of the usual size. It grows with the user's text size. */
  readonly size: number;
  /** The condition in words, where no text beside the picture tells it. */
  readonly label?: string;
  readonly isNight?: boolean;
}

/** The picture of a condition. Where there is none its room stays empty. */
export function WeatherIcon({ name, size, label = '', isNight = false }: WeatherIconProps) {
  const style: CSSProperties = { width: `${size / 16}rem`, height: `${size / 16}rem`, flex: 'none' };
  const address = pictureOfCondition({ wea: label, weaImg: name, isNight });
  return address ? <img src={address} alt={label} style={style} /> : <span style={style} />;
}
