import type { DemoSeedClock } from '../demo_seed_clock.ts';
import type { SampleSeries } from './sample_series.ts';

interface RecentSamples {
  readonly name: string;
  readonly type: string;
  readonly unit?: string;
  readonly desc: string;
  /** The days of the records, counted back from today. */
  readonly days: readonly number[];
  /** The values of the records. Check-ins have none. */
  readonly values?: readonly string[];
  readonly hour: number;
  /** The minutes at which the records were made, used in turn. */
  readonly minutes: readonly number[];
}

/** The records of the last two weeks. They are always the same, whatever is made up for the time before. */
const recent: readonly RecentSamples[] = [
  {
    ...{
      name: '睡眠',
      type: '睡眠时长',
      unit: '小时',
      desc: '近两周演示样本',
      hour: 7,
      minutes: [6, 11, 16, 21],
    },
    days: [13, 12, 11, 10, 9, 8, 7, 6, 5, 4, 3, 2, 1, 0],
    values: '7.2 6.9 7.4 7.1 6.8 7.5 7.3 7.0 7.6 7.2 6.7 7.4 7.1 7.5'.split(' '),
  },
  {
    ...{ name: '深度工作', type: '专注时长', unit: '小时', desc: '上午无会议时段 + 晚间整理' },
    ...{ hour: 18, minutes: [20, 27, 34] },
    days: [13, 12, 11, 10, 9, 6, 5, 4, 3, 2],
    values: '3.6 4.0 3.4 4.2 3.1 3.8 4.1 3.7 4.3 3.9'.split(' '),
  },
  {
    ...{
      name: '咖啡',
      type: '工作日咖啡',
      unit: '元',
      desc: '近两周办公日样本',
      hour: 10,
      minutes: [10, 22],
    },
    days: [12, 10, 9, 6, 4, 3, 1],
    values: '18 26 22 19 24 21 28'.split(' '),
  },
  {
    ...{ name: '跑步', type: '有氧训练', unit: '公里', desc: '近两周夜跑与周末长距离' },
    ...{ hour: 20, minutes: [36, 42] },
    days: [12, 8, 6, 3, 1],
    values: '5.8 6.2 7.5 5.5 8.0'.split(' '),
  },
  {
    ...{ name: '早睡打卡', type: '23点前入睡', desc: '近两周习惯打卡样本', hour: 22, minutes: [18, 23, 28] },
    days: [13, 12, 10, 8, 7, 5, 3, 2, 1],
  },
  {
    ...{ name: '阅读打卡', type: '完成阅读', desc: '近两周睡前阅读打卡', hour: 21, minutes: [14, 22] },
    days: [12, 11, 9, 7, 6, 4, 2, 1],
  },
  {
    ...{ name: '健身打卡', type: '完成训练', desc: '近两周运动打卡样本', hour: 20, minutes: [26, 35] },
    days: [13, 10, 8, 5, 3, 1],
  },
  {
    ...{ name: '儿童阅读', type: '睡前阅读', unit: '分钟', desc: '近两周晚间亲子阅读' },
    ...{ hour: 21, minutes: [5, 9, 13] },
    days: [13, 11, 8, 6, 4, 1],
    values: '22 24 26 25 27 29'.split(' '),
  },
];

export function addRecentTrackerSamples(samples: SampleSeries, clock: DemoSeedClock): void {
  for (const { days, values, hour, minutes, ...sample } of recent) {
    for (const [at, day] of days.entries()) {
      const time = clock.daysFromToday(-day, hour, minutes[at % minutes.length]);
      samples.add(sample, values?.[at] ?? '', time);
    }
  }
}
