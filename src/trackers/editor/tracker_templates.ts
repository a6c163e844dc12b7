import type { TrackerLook } from '../look/tracker_look.ts';

/** What the form of a record is filled with. */
export interface RecordTemplateChoice extends TrackerLook {
  readonly name: string;
  /** The category inside the item; empty when none was chosen. */
  readonly type: string;
  readonly unit: string;
}

export interface TrackerTemplate extends TrackerLook {
  readonly name: string;
  /** Empty for what is only ticked off. */
  readonly unit: string;
  readonly description: string;
}

/** Places that show only some of them take the first ones. */
export const checkInTrackerTemplates: readonly TrackerTemplate[] = [
  template('早起打卡', 0xe6d9, 0xffffa726, '', '养成早起习惯'),
  template('早睡打卡', 0xe0db, 0xff3f51b5, '', '记录入睡时间'),
  template('健身打卡', 0xe28d, 0xffff5722, '', '每日健身打卡'),
  template('阅读打卡', 0xe3dd, 0xff9c27b0, '', '每日阅读打卡'),
  template('学习打卡', 0xe559, 0xff009688, '', '每日学习打卡'),
  template('冥想打卡', 0xe56f, 0xff7e57c2, '', '每日冥想打卡'),
];

export const numericTrackerTemplates: readonly TrackerTemplate[] = [
  template('体重记录', 0xe3fc, 0xff4caf50, 'kg', '追踪体重变化'),
  template('跑步记录', 0xe1dc, 0xffff9800, '公里', '记录跑步距离'),
  template('背单词', 0xe67b, 0xff2196f3, '个', '每日背诵单词数量'),
  template('喝水记录', 0xf05a2, 0xff00bcd4, '杯', '记录每日饮水量'),
  template('收入记录', 0xe041, 0xffffc107, '元', '记录收入来源'),
  template('支出记录', 0xe59c, 0xffe91e63, '元', '记录日常开支'),
  template('睡眠时长', 0xe42f, 0xff673ab7, '小时', '记录睡眠时间'),
  template('工作时长', 0xe6f4, 0xff607d8b, '小时', '统计工作时间'),
];

function template(
  name: string,
  iconCodePoint: number,
  colorValue: number,
  unit: string,
  description: string,
): TrackerTemplate {
  return { name, iconCodePoint, colorValue, unit, description };
}
