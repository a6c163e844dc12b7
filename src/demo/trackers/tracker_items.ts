/*
 * Lists the trackers of the demo as plain rows, which seedDemoTrackers takes apart by position and
 * turns into categories. A row is skipped there if a category of that name exists already.
 */
import type { Changes } from '../../base/record/record_fields.ts';
import type { RecordCategoryFields } from '../../trackers/data/record_category.ts';

/**
 * The order of the fields is part of the contract, since the rows are read by position. Flags that
 * are left out are simply not set.
 */
type ItemRow = readonly [
  name: string,
  iconCodePoint: number,
  colorValue: number,
  tag: string,
  flags?: Changes<Pick<RecordCategoryFields, 'isStar' | 'isLock' | 'isCheckIn'>>,
];

/**
 * Samples refer to a tracker by its name, so a name changed here has to change in the samples as
 * well. Tags are looked up or created in the order in which they first occur. An isLock takes
 * effect only where canLock allows it.
 */
export const trackerItems: readonly ItemRow[] = [
  ['跑步', 0xe1dc, 0xff00897b, '健康', { isStar: true }],
  ['体重', 0xe3fc, 0xff26a69a, '健康'],
  ['身高', 0xe308, 0xff80cbc4, '健康'],
  ['家庭买菜', 0xe59c, 0xfffb8c00, '家庭'],
  ['咖啡', 0xe38d, 0xff6d4c41, '消费'],
  ['阅读', 0xe3dd, 0xff5e35b1, '学习', { isStar: true }],
  ['英语学习', 0xe559, 0xff3949ab, '学习'],
  ['游泳', 0xe4dc, 0xff1e88e5, '健康'],
  ['睡眠', 0xe0db, 0xff5c6bc0, '健康', { isLock: true }],
  ['早起打卡', 0xe6d9, 0xffffa726, '健康', { isCheckIn: true }],
  ['健身打卡', 0xe28d, 0xffff7043, '健康', { isCheckIn: true }],
  ['阅读打卡', 0xe0f3, 0xff7e57c2, '学习', { isCheckIn: true }],
  ['冥想打卡', 0xe5d8, 0xff8e24aa, '健康', { isCheckIn: true }],
  ['深度工作', 0xe4ef, 0xff3949ab, '工作', { isStar: true }],
  ['冥想', 0xe56f, 0xff8e24aa, '健康'],
  ['通勤步数', 0xe1e1, 0xff00897b, '健康'],
  ['基金定投', 0xe553, 0xff2e7d32, '财务', { isLock: true }],
  ['收入记录', 0xe041, 0xffffc107, '财务', { isStar: true }],
  ['支出记录', 0xe59c, 0xffe91e63, '财务', { isStar: true }],
  ['月度结余', 0xe040, 0xff43a047, '财务'],
  ['儿童阅读', 0xe0bf, 0xfff4511e, '亲子'],
  ['血压', 0xe25b, 0xffe53935, '健康'],
  ['项目复盘', 0xe256, 0xff546e7a, '工作'],
  ['早睡打卡', 0xe430, 0xff5c6bc0, '健康', { isCheckIn: true }],
  ['服装', 0xe15d, 0xffab47bc, '消费'],
];
