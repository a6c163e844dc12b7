/*
 * Offers the statistics page as views of a gallery: without records, with one, over a hundred
 * years, with two numbers in a value, with several units, and beside a list. Some views just name
 * a tracker and show whatever records the app holds under that name. The others go through
 * SamplePage, which first writes records to the manager from the context and draws the page once
 * that is done.
 */
import { useContext, useEffect, useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { recordManagerKey } from '../data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from '../data/tracker_record.ts';
import { TrackerStats } from './tracker_stats.tsx';
import { TrackerStatsPage } from './tracker_stats_page.tsx';

/** Shows a tracker that the app has. One with another name has no records. */
function Page({ name }: { readonly name: string }) {
  return (
    <div style={{ height: '100dvh', maxWidth: 760 }}>
      <TrackerStatsPage input={name} />
    </div>
  );
}

type Sample = readonly [date: string, value: string, unit?: string, type?: string];

interface SamplePageProps {
  readonly name: string;
  readonly colorValue?: number;
  readonly samples: readonly Sample[];
}

/** Shows a tracker with these records, which it writes first. */
function SamplePage({ name, colorValue = 0xff4caf50, samples }: SamplePageProps) {
  const trackers = useContext(ServicesContext).get(recordManagerKey);
  const [isWritten, setIsWritten] = useState(false);
  useEffect(() => {
    const records = samples.map(([date, value, unit = '', type = '']) => {
      // A text that does not parse falls back to 1 January 2026, so the record still has a time.
      const time = DateTime.parse(date) ?? DateTime.wall(2026, 1, 1);
      return new TrackerRecord({ name, value, unit, type, ...recordTimeOf(time) });
    });
    void (async () => {
      // Before loading is over, a stored tracker could look empty and would get its samples a
      // second time.
      await trackers.whenLoaded();
      // A name that has records keeps them, so opening the view again adds nothing. For the same
      // reason an edited sample list has no effect where older samples are stored.
      if (trackers.recordsOfName(name).length === 0) await trackers.createRecords(records);
      await trackers.changeCategory(name, item => item.copyWith({ colorValue }));
      setIsWritten(true);
    })();
  }, [trackers, name, colorValue, samples]);
  return isWritten && <Page name={name} />;
}

const longUnit = '公里每小时平均配速';
/**
 * The lists stand outside the components because the effect above depends on their identity: an
 * array made anew in each render would run it again.
 */
const single: readonly Sample[] = [['2026-03-05 08:00', '5', '公里']];
const outlier: readonly Sample[] = [
  ['1900-01-01 08:00', '3', longUnit],
  ['2026-02-27 08:00', '2500000', longUnit],
  ['2026-03-02 08:00', '12.5', longUnit],
  ['2026-03-05 08:00', '-8', longUnit],
];
/**
 * The category at place p gets 10 - p records: ten for 早餐, one for 其他, 55 together. They fall on
 * every second day from 1 March, by turns without a unit and in 克, so the units are mixed.
 */
const mixed: readonly Sample[] = [
  ...['早餐', '午餐', '晚餐', '加餐', '咖啡', '水果', '零食', '夜宵', '应酬聚会与节日宴请', '其他'].flatMap(
    (type, place) =>
      Array.from(
        { length: 10 - place },
        (_, day): Sample => [
          `2026-03-${`${day * 2 + 1}`.padStart(2, '0')} 08:00`,
          '3',
          day % 2 ? '克' : '',
          type,
        ],
      ),
  ),
];

const pressure: readonly Sample[] = [
  ['2026-03-01 08:00', '138/85', 'mmHg'],
  ['2026-03-02 08:00', '142/88', 'mmHg'],
  ['2026-03-04 08:00', '131/82', 'mmHg'],
  ['2026-03-05 08:00', '135/84', 'mmHg'],
];

export const screen: RegisteredScreen = {
  title: '追踪统计',
  views: {
    数值: () => <Page name="跑步" />,
    打卡: () => <Page name="健身打卡" />,
    没有记录: () => <Page name="每天早上沿着滨江绿道慢跑，从家到第三座桥再回来" />,
    一条记录: () => <SamplePage name="一条记录" samples={single} />,
    一百年: () => <SamplePage name="一百年" samples={outlier} colorValue={0xffffc107} />,
    体重: () => <Page name="体重" />,
    两个数值: () => <SamplePage name="血压" samples={pressure} colorValue={0xffe91e63} />,
    多种单位: () => <SamplePage name="多种单位" samples={mixed} colorValue={0xff9c27b0} />,
    列表旁: () => (
      <div style={{ display: 'flex', height: '100dvh', maxWidth: 900, background: 'var(--cv-surface)' }}>
        <TrackerStats name="跑步" chartFirst />
      </div>
    ),
  },
};
