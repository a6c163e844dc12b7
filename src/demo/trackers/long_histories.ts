/*
 * Fills a SampleSeries with made-up histories about health, habits, learning, work and money. The
 * random values come from one shared sequence, and seedDemoTrackers turns the position of a record
 * in the list into its id. So the order of the calls matters: a series that is added, removed or
 * moved changes the values and ids of those after it. The numbers here are only settings; the
 * dates and values are worked out in SampleSeries.
 */
import type { SampleSeries } from './sample_series.ts';

/** Adds up to two years of records. */
export function addLongHistories(samples: SampleSeries): void {
  addHealth(samples);
  addHabits(samples);
  addLearningAndWork(samples);
  addSpending(samples);
  addIncome(samples);
}

function addHealth(samples: SampleSeries): void {
  // 540 days in steps of 3 make 180 records. The trend counts per step and not per day: the middle
  // starts at 7.5 and ends near 7.5 + 179 * 0.002, which is about 7.9.
  samples.trend({
    ...{ name: '跑步', type: '有氧训练', unit: '公里', desc: '滨江绿道', days: 540, step: 3, hour: 20 },
    ...{ low: 4.5, high: 10.5, trend: 0.002, decimals: 1 },
  });
  // A negative trend lets the weight fall: the middle goes from 72.5 to about 69.6 over 365 steps.
  // That is below low, which is fine, since low and high only set the first middle and the loose
  // limits.
  samples.trend({
    ...{ name: '体重', type: '晨间称重', unit: 'kg', desc: '晨起空腹', days: 365, step: 1, hour: 6 },
    ...{ low: 70, high: 75, trend: -0.008, decimals: 1 },
  });
  // Eight records, 90 days apart. The first is 108.6 itself, and seven chances to grow by at most
  // 1.5 keep the last one at or below 119.1.
  samples.growth({
    ...{ name: '身高', type: '孩子身高', unit: 'cm', desc: '幼儿园健康档案', days: 720, step: 90, hour: 9 },
    ...{ start: 108.6, least: 0.5, most: 1.5, restChance: 0.08 },
  });
  samples.trend({
    ...{ name: '睡眠', type: '睡眠时长', unit: '小时', desc: '可穿戴设备同步', days: 180, step: 1, hour: 7 },
    ...{ low: 6, high: 8.5, trend: 0.003, decimals: 1 },
  });
  // There is no low or high to give, as bloodPressure has its two ranges built in.
  samples.bloodPressure({
    ...{ name: '血压', type: '晨起测量', unit: 'mmHg', desc: '家用血压计', days: 365, step: 3, hour: 7 },
  });
  samples.trend({
    ...{ name: '冥想', type: '正念练习', unit: '分钟', desc: '睡前练习', days: 300, step: 2, hour: 22 },
    ...{ low: 8, high: 25, trend: 0.03 },
  });
  samples.trend({
    ...{ name: '游泳', type: '自由泳', unit: '米', desc: '市游泳馆', days: 360, step: 4, hour: 19 },
    ...{ low: 800, high: 2000, trend: 1.5 },
  });
  samples.trend({
    ...{ name: '通勤步数', type: '日步数', unit: '步', desc: '手机计步', days: 360, step: 1, hour: 22 },
    ...{ low: 6000, high: 14000, trend: 5 },
  });
}

function addHabits(samples: SampleSeries): void {
  // The chance is taken anew for each step, so 180 steps at 0.66 give about 119 check-ins, with
  // gaps between them.
  samples.checkIns({
    ...{ name: '早睡打卡', type: '23点前入睡', desc: '23点前入睡即记一次' },
    ...{ days: 180, step: 1, hour: 22, chance: 0.66 },
  });
  samples.checkIns({
    ...{ name: '早起打卡', type: '7点前起床', desc: '工作日晨起打卡' },
    ...{ days: 180, step: 1, hour: 7, chance: 0.58 },
  });
  // With a step of 2 there are 105 days on which a check-in can fall, and about 48 on which one
  // does.
  samples.checkIns({
    ...{ name: '健身打卡', type: '完成训练', desc: '跑步、力量或游泳任一完成' },
    ...{ days: 210, step: 2, hour: 20, chance: 0.46 },
  });
  samples.checkIns({
    ...{ name: '阅读打卡', type: '完成阅读', desc: '完成20分钟以上阅读' },
    ...{ days: 200, step: 1, hour: 21, chance: 0.62 },
  });
  samples.checkIns({
    ...{ name: '冥想打卡', type: '完成冥想', desc: '完成10分钟以上正念练习' },
    ...{ days: 180, step: 1, hour: 22, chance: 0.54 },
  });
}

function addLearningAndWork(samples: SampleSeries): void {
  samples.trend({
    ...{ name: '阅读', type: '专业书籍', unit: '页', desc: '晚间阅读', days: 365, step: 2, hour: 21 },
    ...{ low: 20, high: 80, trend: 0.05 },
  });
  samples.trend({
    ...{ name: '英语学习', type: '听力精听', unit: '分钟', desc: '通勤时间', days: 270, step: 2, hour: 8 },
    ...{ low: 20, high: 50, trend: 0.04 },
  });
  samples.trend({
    ...{ name: '儿童阅读', type: '睡前阅读', unit: '分钟', desc: '亲子共读', days: 270, step: 1, hour: 21 },
    ...{ low: 15, high: 35, trend: 0.02 },
  });
  samples.trend({
    ...{ name: '深度工作', type: '专注时长', unit: '小时', desc: '上午无会议时间段' },
    ...{ days: 360, step: 2, hour: 18, low: 1.5, high: 5.5, trend: 0.004, decimals: 1 },
  });
  // One record in 30 days, 18 in all.
  samples.trend({
    ...{ name: '项目复盘', type: '复盘条目', unit: '条', desc: '项目结束后一周内完成' },
    ...{ days: 540, step: 30, hour: 15, low: 3, high: 10, trend: 0.05 },
  });
}

function addSpending(samples: SampleSeries): void {
  // Shared settings that are spread first, so that a series can replace them with its own.
  const yuan = { unit: '元', days: 365 };
  samples.trend({
    ...{ ...yuan, name: '咖啡', type: '工作日咖啡', desc: '写字楼一层', step: 2, hour: 10 },
    ...{ low: 15, high: 38 },
  });
  // 365 days in steps of 7 are rounded up to 53 records, the last of which is from yesterday.
  samples.trend({
    ...{ ...yuan, name: '家庭买菜', type: '周采购', desc: '社区超市', step: 7, hour: 10 },
    ...{ low: 100, high: 220, trend: 0.1 },
  });
  // The callback gets the number of the step, counted from the oldest record, and not a month of
  // the calendar. Steps 0 to 5 give 1500, 6 to 11 give 1800 and 12 to 17 give 2000.
  samples.scheduled(
    {
      ...{ name: '基金定投', type: '指数基金', unit: '元', desc: '每月固定定投，调薪后小幅加仓' },
      ...{ days: 540, step: 30, hour: 10 },
    },
    month => (month < 6 ? 1500 : month < 12 ? 1800 : 2000),
  );
  // addMonthlyBalances finds spending by this very name, so both places have to change together.
  // The kinds below differ only by their type.
  const spending = { ...yuan, name: '支出记录' };
  const kinds = [
    { type: '餐饮', step: 3, low: 60, high: 220, hour: 12, desc: '工作日外食与周末聚餐' },
    { type: '交通', step: 4, low: 20, high: 90, hour: 8, desc: '地铁、打车与停车费' },
    { type: '日用品', step: 8, low: 50, high: 260, hour: 11, desc: '超市补货与居家消耗品' },
    { type: '育儿', step: 9, low: 150, high: 650, hour: 10, desc: '绘本、课程与春游物资' },
    { type: '医疗', step: 18, low: 50, high: 420, hour: 14, desc: '常规购药与门诊检查' },
    { type: '娱乐社交', step: 11, low: 80, high: 400, hour: 19, desc: '聚餐、观影与朋友往来' },
    { type: '服装', step: 20, low: 100, high: 600, hour: 20, desc: '季节换衣、网购服饰' },
  ];
  for (const kind of kinds) samples.trend({ ...spending, ...kind });
  // The days given here come after those of yuan and win: the payments go back 540 days, the other
  // spending 365.
  samples.scheduled(
    { ...spending, type: '房贷', desc: '每月固定房贷扣款', days: 540, step: 30, hour: 9 },
    () => 6820,
  );
}

function addIncome(samples: SampleSeries): void {
  // This name, too, is looked for by addMonthlyBalances, which counts these values as positive.
  const income = { name: '收入记录', unit: '元' };
  // Of the 18 payments, the oldest 8 are 28600, the next 6 are 29600 and the last 4 are 30800.
  samples.scheduled(
    { ...income, type: '工资', desc: '月度工资入账', days: 540, step: 30, hour: 10 },
    month => (month < 8 ? 28600 : month < 14 ? 29600 : 30800),
  );
  const kinds = [
    { type: '奖金', days: 540, step: 90, low: 3500, high: 12000, hour: 10, desc: '季度绩效与项目奖金' },
    { type: '副业', days: 365, step: 14, low: 600, high: 3500, trend: 8, hour: 11, desc: '培训、咨询与稿费' },
    { type: '报销到账', days: 365, step: 21, low: 300, high: 1800, hour: 14, desc: '差旅与招待费报销' },
    {
      type: '理财收益',
      days: 365,
      step: 14,
      low: 60,
      high: 250,
      trend: 0.5,
      hour: 9,
      desc: '低风险理财与货基收益',
    },
  ];
  for (const kind of kinds) samples.trend({ ...income, ...kind });
}
