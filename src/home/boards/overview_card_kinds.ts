import type { CardKindTable } from './card_kind.ts';
import type { CardSize } from './card_size.ts';

export type OverviewCardKind =
  | 'calendar'
  | 'weather'
  | 'agenda'
  | 'todo'
  | 'progress'
  | 'motto'
  | 'dates'
  | 'notes'
  | 'course'
  | 'records'
  | 'tools'
  | 'almanac'
  | 'arrange'
  | 'festivals'
  | 'flipClock'
  | 'analogClock'
  | 'worldClock';

const usualSizes: readonly CardSize[] = ['small', 'medium', 'large'];

const kinds = {
  calendar: {
    title: '日历',
    description: '公历农历 · 节日节气',
    defaultSize: 'large',
    sizes: usualSizes,
  },
  weather: {
    title: '天气',
    description: '当前天气 · 未来预报',
    defaultSize: 'medium',
    sizes: usualSizes,
  },
  agenda: {
    title: '近期事件',
    description: '今天与未来七天的日程、待办',
    defaultSize: 'large',
    sizes: usualSizes,
  },
  todo: {
    title: '待办聚焦',
    description: '重要待办 · 一键完成',
    defaultSize: 'medium',
    sizes: usualSizes,
  },
  progress: {
    title: '时间进度',
    description: '看见时间 · 从容生活',
    defaultSize: 'medium',
    sizes: usualSizes,
  },
  motto: {
    title: '每日格言',
    description: '给今天一点灵感',
    defaultSize: 'small',
    sizes: usualSizes,
  },
  dates: {
    title: '重要日',
    description: '节日节气 · 生日 · 纪念日 · 倒数日',
    defaultSize: 'medium',
    sizes: usualSizes,
  },
  notes: {
    title: '便签',
    description: '最近便签 · 随手记录',
    defaultSize: 'medium',
    sizes: usualSizes,
  },
  course: {
    title: '课程表',
    description: '当天课程 · 下一节安排',
    defaultSize: 'medium',
    sizes: usualSizes,
  },
  records: {
    title: '追踪记录',
    description: '记录生活中的小变化',
    defaultSize: 'medium',
    sizes: usualSizes,
  },
  tools: {
    title: '快捷入口',
    description: '常用功能 · 效率工具',
    defaultSize: 'large',
    sizes: usualSizes,
  },
  almanac: {
    title: '老黄历',
    description: '农历宜忌 · 传统信息 · 竖向展开',
    defaultSize: 'large',
    sizes: [...usualSizes, 'extraLarge'],
    isConfigurable: true,
  },
  arrange: {
    title: '排班',
    description: '今日班次 · 排班月历',
    defaultSize: 'medium',
    sizes: usualSizes,
    isConfigurable: true,
  },
  festivals: {
    title: '节日节气',
    description: '近期节日 · 下一节气',
    defaultSize: 'medium',
    sizes: usualSizes,
    isConfigurable: true,
  },
  flipClock: {
    title: '翻页时钟',
    description: '数字翻页 · 卡片翻页',
    defaultSize: 'medium',
    sizes: ['medium'],
    isConfigurable: true,
  },
  analogClock: {
    title: '模拟时钟',
    description: '简约 · 经典 · 中式 · 罗盘',
    defaultSize: 'small',
    sizes: ['small', 'large'],
    isConfigurable: true,
  },
  worldClock: {
    title: '世界时钟',
    description: '城市时间 · 自动夏令时',
    defaultSize: 'medium',
    sizes: usualSizes,
    isConfigurable: true,
  },
} satisfies CardKindTable<OverviewCardKind>;

/** The cards of 我的主页. */
export const overviewCardKinds: CardKindTable<OverviewCardKind> = kinds;

export type ConfigurableCardKind = {
  [Kind in OverviewCardKind]: (typeof kinds)[Kind] extends { isConfigurable: true } ? Kind : never;
}[OverviewCardKind];
