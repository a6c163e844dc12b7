import type { WeatherGateStatus } from '../../service/weather_places.ts';

export type NoWeatherIcon = 'loading' | 'location' | 'locationOff' | 'noData' | 'retry';

export interface NoWeatherNotice {
  readonly icon: NoWeatherIcon;
  readonly title: string;
  readonly text: string;
  /** What the button says that may bring the weather. Null while there is nothing to do but to wait. */
  readonly action: string | null;
}

interface PlaceWithoutWeather {
  /** Whether the place is 当前位置. */
  readonly isCurrent: boolean;
  readonly isBusy: boolean;
  readonly gateStatus: WeatherGateStatus;
}

/** Why there is nothing to show of a place. */
export function noWeatherNotice({ isCurrent, isBusy, gateStatus }: PlaceWithoutWeather): NoWeatherNotice {
  const action = isCurrent ? locateLabel(gateStatus, isBusy) : '重新加载';
  if (isBusy) {
    return { icon: 'loading', title: '正在刷新天气', text: '授权或切换完成后会自动更新天气信息', action };
  }
  if (!isCurrent) {
    return { icon: 'noData', title: '暂无天气数据', text: '可稍后重试当前城市的天气加载', action };
  }
  return { ...noticesOfCurrent[gateStatus], action };
}

function locateLabel(gateStatus: WeatherGateStatus, isBusy: boolean): string | null {
  if (gateStatus === 'denied') return '重新授权';
  if (gateStatus !== 'granted') return '授权定位';
  return isBusy ? null : '重新获取';
}

const notAllowed = {
  icon: 'noData',
  title: '暂无当前位置天气',
  text: '可以授权定位，或先切换到手动城市',
} as const;

const noticesOfCurrent: Readonly<Record<WeatherGateStatus, Omit<NoWeatherNotice, 'action'>>> = {
  pending: {
    icon: 'location',
    title: '需要位置权限以显示当前城市天气',
    text: '首次授权后会自动更新天气信息',
  },
  denied: {
    icon: 'locationOff',
    title: '位置权限未授权',
    text: '可以重新授权，或继续使用手动选择的城市',
  },
  granted: {
    icon: 'retry',
    title: '天气数据获取失败',
    text: '可能是当前地区暂无数据，请尝试切换城市或重试',
  },
  bypassed: notAllowed,
  unavailable: notAllowed,
};
