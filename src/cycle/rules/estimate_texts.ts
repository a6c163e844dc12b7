import type { CycleEstimateStatus } from './cycle_estimate.ts';

/** What the estimate rests on, or why there is none. */
export const estimateTexts: Readonly<Record<CycleEstimateStatus, string>> = {
  empty: '记录最近一次后，可查看下次预计。',
  paused: '预测已暂停，仍可记录。',
  preliminary: '按设定初步估计，随记录更新。',
  estimated: '根据近期记录估计。',
  variable: '近期周期波动较大，暂不预计。',
  incomplete: '记录可能不完整，请补记最近一次。',
  overdue: '已超过预计范围，请确认最近一次记录。',
};
