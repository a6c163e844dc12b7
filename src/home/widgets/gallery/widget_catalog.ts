/*
 * Holds the menu of the widget gallery as plain data: titled groups, the kinds in each, and the
 * sizes in which a kind is offered. It is built once, when the module loads, and the order of the
 * arrays is the order on the screen. `ofSizes` makes the variants that share the title of their
 * kind, while those with a title of their own are written out.
 */
import type { WidgetKind, WidgetSize } from '../kinds/widget_content.ts';

interface WidgetVariant {
  readonly size: WidgetSize;
  /** A name of its own, where it differs from that of the kind. */
  readonly title?: string;
}

interface WidgetCatalogKind {
  readonly key: WidgetKind;
  readonly title: string;
  /**
   * A size may occur only once in a kind, because the gallery uses it as the React key of the
   * tile.
   */
  readonly variants: readonly WidgetVariant[];
}

interface WidgetCatalogGroup {
  /**
   * Has to differ from the titles of the other groups, as the gallery uses it as a key too.
   */
  readonly title: string;
  readonly kinds: readonly WidgetCatalogKind[];
}

/**
 * This runs before the line that declares `ofSizes`. It works because function declarations are
 * hoisted; an arrow function in a `const` would throw here while the module loads.
 */
const upToLarge = ofSizes('small', 'medium', 'large');

/** All widgets in the order of the gallery. */
export const widgetCatalog: readonly WidgetCatalogGroup[] = [
  {
    title: '日期与日历',
    kinds: [
      { key: 'today', title: '今日信息', variants: ofSizes('small') },
      { key: 'todayCalendar', title: '今日与日历', variants: ofSizes('medium') },
      { key: 'calendar', title: '月历', variants: ofSizes('medium', 'large') },
    ],
  },
  {
    title: '聚合信息',
    kinds: [
      {
        ...{ key: 'info', title: '聚合信息' },
        variants: [{ size: 'medium' }, { size: 'extraLarge', title: '聚合总览' }],
      },
    ],
  },
  {
    title: '日程与待办',
    kinds: [
      { key: 'upcoming', title: '近期事件', variants: upToLarge },
      { key: 'todo', title: '待办四象限', variants: ofSizes('large') },
      { key: 'threeDay', title: '三日视图', variants: ofSizes('large') },
      { key: 'week', title: '一周视图', variants: ofSizes('large') },
      { key: 'monthAgenda', title: '月历与当日日程', variants: ofSizes('extraLarge') },
      { key: 'monthSchedule', title: '整月日程', variants: ofSizes('extraLarge') },
    ],
  },
  {
    title: '课程表',
    kinds: [{ key: 'course', title: '课程表', variants: [...upToLarge, ...ofSizes('extraLarge')] }],
  },
  {
    title: '重要日期',
    kinds: [
      { key: 'birthday', title: '生日提醒', variants: upToLarge },
      { key: 'remember', title: '纪念日', variants: upToLarge },
      { key: 'countdown', title: '倒数日', variants: upToLarge },
      { key: 'holiday', title: '节日节气', variants: upToLarge },
    ],
  },
  {
    title: '排班',
    kinds: [
      {
        ...{ key: 'arrange', title: '排班日历' },
        variants: [
          { size: 'medium', title: '七日排班' },
          { size: 'large', title: '整月排班' },
        ],
      },
    ],
  },
  { title: '老黄历', kinds: [{ key: 'almanac', title: '老黄历', variants: ofSizes('extraLarge') }] },
];

function ofSizes(...sizes: readonly WidgetSize[]): readonly WidgetVariant[] {
  // No title is set, so the gallery falls back to that of the kind: `ofSizes('medium', 'large')`
  // gives `[{ size: 'medium' }, { size: 'large' }]`.
  return sizes.map(size => ({ size }));
}
