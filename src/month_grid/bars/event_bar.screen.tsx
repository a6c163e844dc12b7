/*
 * Shows sample months of bars in the gallery, to be looked at in several settings. Each view hands
 * a fixed list of entries to `SampleMonth`, which measures the window, derives the grid from it
 * and lets `MonthBars` draw over a plain grid of day numbers. The month and today's date are
 * fixed, so a view changes only with the window, the text size and the settings.
 */
import { useMemo } from 'react';
import type { SettingValues } from '../../app_state/settings/settings_table.ts';
import { DateTime, epochDayOf } from '../../base/time/date_time.ts';
import { placeEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import { SampleCalendar } from '../grid/samples/sample_calendar.tsx';
import { barLaneCount } from './bar_layout.ts';
import styles from './event_bar_screen.module.css';
import { entry } from './fixtures/entries.ts';
import { MonthBars } from './month_bars.tsx';

export const screen: RegisteredScreen = {
  title: '月历中的日程条',
  views: {
    柔和: () => <SampleMonth entries={ordinary} />,
    // The same entries as in the view before, so that only the colour mode differs.
    醒目: () => <SampleMonth entries={ordinary} settings={{ calendarEventColorMode: 'solid' }} />,
    // Needs entries on both sides of the fixed today, 17 June, to show pale bars beside ordinary
    // ones.
    淡化已结束: () => <SampleMonth entries={ordinary} settings={{ dimExpiredEvents: true }} />,
    拥挤: () => <SampleMonth entries={crowded} />,
  },
};

const blue = 0xff4285f4;
const violet = 0xff9c27b0;
const orange = 0xfffb8c00;
const green = 0xff43a047;
const yellow = 0xffffeb3b;

const ordinary: readonly ViewEntry[] = [
  entry('1', null, { title: '六一儿童节', color: 0xffff6b6b, categoryId: 'default_category_holiday' }),
  entry('2 09:30', '2 10:30', { title: '项目周会与季度安排讨论', color: blue }),
  entry('3', null, { title: '妈妈58岁生日', color: 0xffe7643d, categoryId: 'default_category_birthday' }),
  entry('3 18:30', '3 21:00', { title: '家庭聚餐', color: orange }),
  entry('4 08:00', '4 08:30', { title: 'Stand-up with the international design team', color: violet }),
  entry('4 14:00', '4 15:00', { title: '牙医', color: yellow }),
  entry('5', null, { title: '芒种', color: 0xff4caf50, categoryId: 'default_category_solar_term' }),
  entry('5', '7', { title: '部门旅行：杭州西湖与千岛湖三日游', color: violet }),
  entry('6 09:00', '6 10:00', { title: '交付验收', color: blue }),
  entry('7 22:00', '9 08:00', { title: '夜班火车去成都', color: green }),
  entry('10', null, { title: '买菜', kind: 'todo', completed: true, color: green }),
  entry('10', null, { title: '预约体检并带上去年的报告', kind: 'todo', color: green }),
  entry('11 20:00', null, { title: '给老师回电话', kind: 'todo', color: green }),
  entry('12', null, { title: '结婚十周年', color: 0xff3e824b, categoryId: 'default_category_anniversary' }),
  entry('13', '28', { title: '留学申请材料准备', color: 0xff00acc1 }),
  entry('13 08:00', '13 09:40', {
    title: '高等数学',
    color: 0xff6d5ce7,
    categoryId: 'default_category_course',
  }),
  entry('16', null, { title: '距高考', color: 0xff00acc1, categoryId: 'default_category_countdown' }),
  entry('17 07:00', '17 08:00', { title: '晨跑', color: orange }),
  entry('17 12:00', '17 13:00', { title: '午餐', color: yellow }),
  entry('18', null, { title: '便签：周末采购清单', color: 0xffffb300, categoryId: 'default_category_note' }),
  entry('19 09:00', '19 10:00', { title: '面试', color: blue }),
  entry('19 10:30', '19 11:30', { title: '面试二', color: blue }),
  entry('19 13:00', '19 14:00', { title: '评审', color: violet }),
  entry('19 15:00', '19 16:00', { title: '一对一', color: orange }),
  entry('19 16:00', '19 17:00', { title: '写周报', color: green }),
  entry('20 22:00', '21 02:00', { title: '看球', color: green }),
  entry('24', null, { title: '发工资', color: 0xff9e9e9e }),
  entry('25 19:00', '25 21:00', { title: '瑜伽', color: null }),
  entry('30 10:00', '30 11:00', { title: '月末盘点', color: blue }),
];

const colors = [blue, violet, orange, green, yellow];
/**
 * The number of items climbs from 0 to 12 and starts again: none on the 1st, 12 on the 13th, none
 * on the 14th. The hours begin at 8, so the twelfth item is at 19:00 and stays within its day.
 */
const crowded = Array.from({ length: 30 }, (_, day) =>
  Array.from({ length: day % 13 }, (_, index) =>
    entry(`${day + 1} ${8 + index}:00`, null, {
      title: `第${index + 1}件事情`,
      color: colors[(day + index) % 5] ?? blue,
    }),
  ),
).flat();

/**
 * Six weeks from Monday, with 1 June as the seventh cell: index 6 gives 1. Numbers below 1 or
 * above 30 are cells outside the month.
 */
const cells = Array.from({ length: 42 }, (_, index) => index - 5);
const firstOfJune = epochDayOf(2025, 6, 1);

interface SampleMonthProps {
  readonly entries: readonly ViewEntry[];
  readonly settings?: Partial<SettingValues>;
}

function SampleMonth({ entries, settings }: SampleMonthProps) {
  const { textScale } = useTextMeasure();
  // Keeps the same array while the entries are the same, so that drawing again does not place them
  // anew.
  const items = useMemo(() => entries.map(placeEntry), [entries]);
  const cellWidth = window.innerWidth / 7;
  const isCompact = cellWidth < 100 * textScale;
  const rowHeight = Math.floor(window.innerHeight / 6);
  // The room that the day number takes at the top of a cell. It is taken off the row height before
  // lanes are counted, and `MonthBars` gets the same value, so the two must agree.
  const cellHeaderHeight = (isCompact ? 42 : 28) * textScale;
  // `firstDay` is Monday, 26 May, and must match the offset in `cells`, or bars would stand under
  // the wrong numbers. In a window of 390 by 844 at text scale 1, cells are about 56 wide and thus
  // compact, rows are 140 high, and the 98 pixels below the header hold five lanes.
  const grid = {
    firstDay: firstOfJune - 6,
    rowCount: 6,
    days: { first: firstOfJune, last: firstOfJune + 29 },
    laneCount: barLaneCount({ width: cellWidth, height: rowHeight - cellHeaderHeight }, textScale),
    cellWidth,
    isCompact,
  };
  // Cells outside June stay in place without a number, since leaving them out would shift the days
  // after them.
  return (
    <SampleCalendar today={DateTime.wall(2025, 6, 17)} settings={settings}>
      <main className={styles.month} style={{ gridAutoRows: rowHeight }}>
        {cells.map(day => (
          <span key={day}>{day >= 1 && day <= 30 && day}</span>
        ))}
        <MonthBars items={items} grid={grid} rowHeight={rowHeight} cellHeaderHeight={cellHeaderHeight} />
      </main>
    </SampleCalendar>
  );
}
