/*
 * Checks which text cycleReminderStatusText gives when several obstacles hold at once. The rows
 * follow the order of its checks, from a reminder that is switched off to a time that is still
 * ahead. The flags of a row become settings, periods and a reminder, and estimateCycle computes
 * the estimate from them, so the rules take part in the result.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { estimateCycle } from '../rules/cycle_estimate.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CycleReminderState } from '../rules/cycle_reminder_state.ts';
import { CycleSettings } from '../rules/cycle_settings.ts';
import { cycleReminderStatusText } from './reminder_status.ts';

const today = DateTime.wall(2027, 1, 10);
const warning = '本机系统通知未开启';

interface Case {
  readonly isOff?: boolean;
  readonly isPaused?: boolean;
  readonly isSilent?: boolean;
  readonly isEmpty?: boolean;
  readonly isToldByCloud?: boolean;
  readonly warning?: string;
  /**
   * Left out, there is no reminder. The row with today has a time equal to now, which already
   * counts as come.
   */
  readonly time?: DateTime;
}

/**
 * Obstacles that are checked after the switch. A row that spreads them shows that the earlier
 * check wins.
 */
const everythingElse = { isPaused: true, isSilent: true, isEmpty: true, warning };

test.each<[string, Case]>([
  ['在预计开始范围之前提醒', { ...everythingElse, isOff: true }],
  ['本机通知已关闭，请在声音与提醒中开启', everythingElse],
  ['本机通知已关闭；云端渠道由账号提醒设置控制', { isSilent: true, isToldByCloud: true }],
  ['预测已暂停，暂不安排提醒', { isPaused: true, isEmpty: true, warning }],
  ['记录最近一次后，可查看下次预计。有预计日期后会安排提醒。', { isEmpty: true, warning }],
  [warning, { warning, time: today.addDays(9) }],
  ['本次预计范围已过，更新经期记录后再安排提醒', {}],
  ['本次提醒时间已到，下次经期预测更新后再提醒', { time: today }],
  ['下次提醒：1月19日 09:05', { time: today.addDays(9).with({ hour: 9, minute: 5 }) }],
])('%s', (text, { isOff = false, isPaused = false, isSilent = false, isEmpty = false, ...more }) => {
  const currentSettings = new CycleSettings({ predictionPaused: isPaused });
  // The closed period from 5 to 9 January gives the estimate a next start, which the rows after
  // the empty one need to get past that check.
  const periods = isEmpty ? [] : [new CyclePeriod({ start: today.addDays(-5), end: today.addDays(-1) })];
  const cycles = {
    currentSettings,
    reminderSettings: new CycleReminderState({ reminders: !isOff }),
    estimate: estimateCycle(periods, currentSettings, today),
    privateReminder: more.time ? { id: '', time: more.time.instant } : null,
  };
  const { isToldByCloud = false } = more;
  const needs = { cycles, enableAppNotifications: !isSilent, isToldByCloud, now: today.instant };
  expect(cycleReminderStatusText({ ...needs, warning: more.warning ?? null })).toBe(text);
});
