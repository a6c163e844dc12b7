import { useContext } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { CityWeather } from '../service/city_weather.ts';
import { PhoneWeather } from './phone/phone_weather.tsx';
import { SamplePlaces } from './samples/sample_places.tsx';
import { sampleWeather } from './samples/sample_weather.ts';
import { WeatherPageState } from './weather_page.ts';
import { WeatherPage } from './weather_page.tsx';

const morning = DateTime.wall(2026, 10, 14, 8, 40);
const lastEvening = DateTime.wall(2026, 12, 31, 22, 15);

const indices = [
  { title: '穿衣', level: '较舒适', desc: '早晚加一件薄外套' },
  { title: '洗车', level: '适宜', desc: '未来两天没有雨' },
  { title: '运动', level: '适宜', desc: '' },
];
const autumn = { lowest: 13, highest: 22 };

const weather = {
  晴: sampleWeather('上海', morning, {
    ...{ conditions: ['晴 qing', '多云 yun', '晴 qing', '小雨 yu'], lowest: 14, highest: 25 },
    details: { index: indices },
  }),
  热: sampleWeather('吐鲁番', morning, { conditions: ['高温炎热 qing'], lowest: 28, highest: 41 }),
  多云: sampleWeather('北京', morning, { ...autumn, conditions: ['多云 yun', '阴 yin', '晴 qing'] }),
  阴: sampleWeather('成都', morning, { ...autumn, conditions: ['阴 yin', '小雨 yu'] }),
  夜雨: sampleWeather('重庆', morning, { ...autumn, conditions: ['中雨 yu', '大雨 yu', '阴 yin'] }),
  雪: sampleWeather('哈尔滨', morning, {
    ...{ conditions: ['大雪 xue', '小雪 xue', '多云 yun'], lowest: -19, highest: -8 },
  }),
  冰雹: sampleWeather('昆明', morning, { ...autumn, conditions: ['冰雹 bingbao', '多云 yun'] }),
  雷电: sampleWeather('广州', morning, { ...autumn, conditions: ['雷电 lei', '雷阵雨 lei'] }),
  雾: sampleWeather('武汉', morning, { ...autumn, conditions: ['大雾 wu', '晴 qing'] }),
  霾: sampleWeather('石家庄', morning, {
    ...{ ...autumn, conditions: ['霾 wu', '多云 yun'] },
    details: { air: '212', airLevel: '重度污染', airTips: '空气很差，尽量留在室内，外出戴好口罩。' },
  }),
  沙尘: sampleWeather('乌兰察布', morning, { ...autumn, conditions: ['沙尘暴 shachen', '晴 qing'] }),
} satisfies Readonly<Record<string, CityWeather>>;

const skies = Object.values(weather);

export const screen: RegisteredScreen = {
  title: '天气',
  views: {
    ...Object.fromEntries(
      Object.entries(weather).map(([name, shown]) => [
        name,
        () => <Sample cities={{ [shown.city]: shown, 北京: weather.多云 }} />,
      ]),
    ),
    // All skies as on a phone, to be looked at together.
    天空: () => (
      <div style={{ display: 'grid', gridTemplateColumns: `repeat(${skies.length}, 390px)` }}>
        {skies.map(shown => (
          <SamplePlaces key={shown.city} now={morning} cities={{ [shown.city]: shown }}>
            <Phone />
          </SamplePlaces>
        ))}
      </div>
    ),
    缺数据: () => (
      <Sample
        cities={{
          拉萨: sampleWeather('拉萨', morning, {
            ...{ ...autumn, conditions: ['晴 qing', '多云 yun'], unknownHours: [11, 12, 15] },
            details: {
              tem2: '',
              humidity: '',
              pressure: '',
              sunset: '',
              air: '',
              airLevel: '',
              win: [],
              winSpeed: '',
            },
          }),
        }}
      />
    ),
    除夕夜: () => (
      <Sample
        now={lastEvening}
        cities={{
          上海: sampleWeather('上海', lastEvening, {
            conditions: ['小雨 yu', '晴 qing'],
            lowest: 2,
            highest: 9,
          }),
        }}
      />
    ),
    没有天气: () => <Sample cities={{ 呼伦贝尔市鄂伦春自治旗: null, 北京: weather.多云 }} />,
    没有城市: () => <Sample cities={{}} />,
  },
};

function Phone() {
  const services = useContext(ServicesContext);
  return <PhoneWeather page={useViewState(WeatherPageState, { services, isWide: false })} />;
}

interface SampleProps {
  readonly cities: Readonly<Record<string, CityWeather | null>>;
  readonly now?: DateTime;
}

function Sample({ cities, now = morning }: SampleProps) {
  return (
    <SamplePlaces now={now} cities={cities}>
      <WeatherPage />
    </SamplePlaces>
  );
}
