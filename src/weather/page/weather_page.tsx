import useMediaQuery from '@mui/material/useMediaQuery';
import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { PhoneWeather } from './phone/phone_weather.tsx';
import { WeatherPageState } from './weather_page.ts';
import { WideWeather } from './wide/wide_weather.tsx';

/** The page 天气. */
export function WeatherPage() {
  const services = useContext(ServicesContext);
  const isWide = useMediaQuery('(width >= 600px)', { noSsr: true });
  const page = useViewState(WeatherPageState, { services, isWide });
  return isWide ? <WideWeather page={page} /> : <PhoneWeather page={page} />;
}
