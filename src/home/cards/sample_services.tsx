import { type ReactNode, useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { MorningClock } from '../../month_grid/grid/samples/sample_calendar.tsx';
import type { SpecialDayKind } from '../../special_days/form/special_day_kind.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { sampleWeatherService } from '../../weather/page/samples/sample_places.tsx';
import { sampleWeather } from '../../weather/page/samples/sample_weather.ts';
import { type WeatherService, weatherServiceKey } from '../../weather/service/weather_service.ts';
import { type OverviewSummary, overviewSummaryKey } from '../rows/overview_summary.ts';
import { SummaryFailure, type SummaryPart } from '../rows/summary_part.ts';
import type { SummaryRow } from '../rows/summary_row.ts';
import { SampleDays } from './days/sample_days.tsx';

export const sampleDay = DateTime.wall(2027, 1, 6, 10);

export type SampleRows = 'filled' | 'empty' | 'longTitles';

interface SampleCardsProps {
  readonly rows?: SampleRows | undefined;
  readonly children: ReactNode;
}

/** Gives the cards in it the same things to list on every day, whatever the store holds. */
export function SampleCards({ rows = 'filled', children }: SampleCardsProps) {
  const services = useContext(ServicesContext);
  const [own] = useState(() => {
    const clock = new MorningClock(sampleDay.date);
    return new Services(services)
      .provide(deviceKey, { ...services.get(deviceKey), clock })
      .provide(overviewSummaryKey, sampleSummary(services, rows))
      .provide(weatherServiceKey, sampleSky(clock, rows));
  });
  return (
    <ServicesContext value={own}>
      <SampleDays rows={rows}>{children}</SampleDays>
    </ServicesContext>
  );
}

/** The weather for samples. Without rows no city is chosen; with long ones much is unknown. */
function sampleSky(clock: Clock, rows: SampleRows): WeatherService {
  const winter = { lowest: -4, highest: 6 };
  const cities = {
    filled: {
      上海: sampleWeather('上海', sampleDay, { ...winter, conditions: ['多云 yun', '小雨 yu', '晴 qing'] }),
    },
    longTitles: {
      积石山保安族东乡族撒拉族自治县: sampleWeather('积石山保安族东乡族撒拉族自治县', sampleDay, {
        ...{ lowest: -24, highest: -11, conditions: ['雷阵雨伴有冰雹 bingbao', '沙尘暴 shachen', '霾'] },
        unknownHours: [11, 12, 15],
        details: { air: '212', airLevel: '重度污染', win: ['东南风'], winSpeed: '10-11级', tem1: '' },
      }),
    },
    empty: {},
  }[rows];
  const weather = sampleWeatherService(clock, { cities });
  void weather.load(weather.activeSourceId);
  return weather;
}

type Row = Partial<SummaryRow> & Pick<SummaryRow, 'title'>;

const [blue, green, orange, red, violet] = [0xff4285f4, 0xff34a853, 0xfffb8c00, 0xffe53935, 0xff7e57c2];

function sampleSummary(services: Services, kind: SampleRows): OverviewSummary {
  const part = <T,>(value: T): SummaryPart<T> => ({ value, listen: () => () => {} });
  const rows = (list: readonly Row[]) =>
    part(kind === 'empty' ? [] : list.map((row, index) => sampleRow(row, index, kind === 'longTitles')));

  const event = (title: string, day: number, hour: number, line: string, color: number): Row => {
    const start = sampleDay.date.addDays(day).with({ hour });
    const stored = new CalendarEvent({ title, start, end: start.with({ hour: hour + 1 }) });
    const entry = services.get(agendaItemsKey).toViewEntry(stored);
    return {
      ...{ title, line, color, date: start },
      source: { kind: 'entry', entry },
      trailing: dayText(day),
      isToday: day === 0,
    };
  };
  const special = (type: SpecialDayKind, title: string, line: string, day: number, color: number): Row => ({
    ...{ title, line, color, date: sampleDay.date.addDays(day), trailing: dayText(day) },
    source: { kind: 'specialDay', id: title, type },
  });
  const festival = (title: string, line: string, day: number): Row => {
    const date = sampleDay.date.addDays(day);
    return {
      ...{ title, line, date, color: red, trailing: dayText(day) },
      source: { kind: 'festival', date, isSolarTerm: line.startsWith('节气') },
    };
  };

  const agenda = [
    event('晨会', 0, 9, '09:30', blue),
    event('与设计组评审首页改版', 0, 14, '14:00 · 三号会议室', violet),
    event('牙医复诊', 0, 17, '17:30 · 友谊路口腔门诊', orange),
    event('季度复盘', 1, 10, '10:00', blue),
    event('和小林吃晚饭', 2, 19, '19:00 · 湘里人家', green),
    event('爬香山', 3, 8, '08:00', green),
    event('接爸妈', 4, 15, '15:40 · 北京南站', orange),
    event('瑜伽', 5, 18, '18:30', violet),
  ];
  const festivals = [
    festival('腊八节', '节日 · 1月15日', 9),
    festival('大寒', '节气 · 1月20日', 14),
    festival('除夕', '节日 · 2月5日', 30),
    festival('春节', '节日 · 2月6日', 31),
    festival('立春', '节气 · 2月4日', 29),
  ];
  return {
    failure: new SummaryFailure(),
    agenda: part({ rows: rows(agenda).value ?? [], isTodayOver: false }),
    upcoming: rows(agenda),
    todos: rows([
      { ...todo('更新供应商对账表'), isStarred: true, line: '工作', trailing: '今天', color: red },
      { ...todo('给阳台的花浇水'), trailing: '今天' },
      { ...todo('预约体检'), line: '生活', trailing: '1月8日', color: blue },
      { ...todo('整理旅行照片') },
      { ...todo('续借《额尔古纳河右岸》'), line: '阅读', trailing: '1月12日', color: green },
      { ...todo('买一盏台灯') },
    ]),
    importantDays: rows([
      special('birthday', '妈妈生日', '生日 · 1月9日', 3, blue),
      ...festivals.slice(0, 2),
      special('anniversary', '搬进新家', '1月24日', 18, red),
      special('countdown', '东京之行', '2月18日', 43, green),
    ]),
    festivals: rows(festivals),
    notes: rows([
      {
        title: '读书摘录',
        line: '凡是过往，皆为序章。',
        source: { kind: 'note', id: '1' },
        trailing: '今天',
      },
      { title: '已加密便签', line: '', source: { kind: 'lockedNote' }, trailing: '昨天' },
      {
        title: '东京行李',
        line: '护照、转换插头、折叠伞',
        source: { kind: 'note', id: '2' },
        trailing: '1月2日',
      },
      { title: '番茄牛腩', line: '牛腩先焯水，小火炖一个半小时', source: { kind: 'note', id: '3' } },
    ]),
    trackers: rows([
      { ...record('跑步'), line: '5.2 公里', trailing: '今天', color: green },
      { ...record('阅读'), line: '40 分钟', trailing: '昨天', color: violet },
      { ...record('体重'), line: '61.4 千克', trailing: '1月4日', color: blue },
    ]),
    courses: part(
      kind === 'empty'
        ? { termName: '', isTodayOver: false, rows: [] }
        : {
            termName: '2026 秋季学期',
            isTodayOver: false,
            rows: [
              { ...lesson('高等数学'), line: '08:00–09:40 · 教三 201', color: blue },
              { ...lesson('大学物理'), line: '10:00–11:40 · 理科楼 105', color: orange },
              { ...lesson('中国近现代史'), line: '14:00–15:40 · 文史楼 302', color: red },
            ].map((row, index) => sampleRow(row, index, kind === 'longTitles')),
          },
    ),
  };
}

function todo(title: string): Row {
  return { title, source: { kind: 'todo', id: title } };
}

function record(title: string): Row {
  return { title, source: { kind: 'record', trackerName: title, recordId: title } };
}

function lesson(title: string): Row {
  return { title, source: { kind: 'lesson', key: title } };
}

function dayText(day: number): string {
  if (day === 0) return '今天';
  const { month, day: dayOfMonth } = sampleDay.date.addDays(day);
  return `${month}月${dayOfMonth}日`;
}

const longTail = '，并附上差异说明、上季度的全部附件和各部门负责人已经签过字的确认单';

function sampleRow(row: Row, index: number, isLong: boolean): SummaryRow {
  return {
    ...{ line: '', trailing: '', isStarred: false, color: null, date: null },
    source: { kind: 'festival', date: sampleDay.date, isSolarTerm: false },
    ...row,
    ...(isLong && {
      title: row.title + longTail,
      line: row.line && `${row.line}（从东门进，二层左手第三间）`,
    }),
    key: `${index}`,
  };
}
