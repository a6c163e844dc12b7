/*
 * Shows sample answers of the assistant in the gallery: one view per kind of chart, and two for
 * suggestions before and after one is used. The samples are written as markdown with fenced
 * blocks, the form that the answer splitter reads, rather than as ready segments.
 */
import type { JsonObject } from '../../base/text/json_object.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import type { MarkdownAnswer } from '../conversation/messages.ts';
import { SampleCard } from '../panel/sample_card.tsx';

export const screen: RegisteredScreen = {
  title: '助手的图表和建议',
  views: {
    // The views are functions, so the sample data declared further down is read only when a view
    // is drawn.
    柱状图: () => <Charts charts={[{ type: 'bar', title: '每天的安排', unit: '小时', series: week }]} />,
    折线图: () => <Charts charts={[{ type: 'line', title: '每天的安排', subtitle: '1月', series: month }]} />,
    饼图: () => <Charts charts={[{ type: 'pie', title: '时间花在哪里', unit: '小时', series: shares }]} />,
    表格: () => (
      <Charts charts={[table, { type: 'radar', title: '雷达图', series: [{ label: '开会', value: 3 }] }]} />
    ),
    建议: () => <SampleCard card={() => suggestions} />,
    // Just the first suggestion is marked as used, so both states of the button stand side by
    // side.
    已应用: () => <SampleCard card={() => ({ ...suggestions, appliedIds: ['1'] })} />,
  },
};

function Charts({ charts }: { readonly charts: readonly JsonObject[] }) {
  const blocks = charts.map(chart => `\`\`\`chart\n${JSON.stringify(chart)}\n\`\`\``);
  const markdown = `这周有 **12 项**安排，共 **18.5 小时**。\n\n${blocks.join('\n')}\n\n周三最忙，周日最空。`;
  return <SampleCard card={() => ({ kind: 'markdown', holds: 'charts', markdown })} />;
}

const week = ['周一', '周二', '周三', '周四', '周五', '周六', '周日'].map((label, day) => ({
  label,
  value: [3, 2.5, 6, 4, 3, 0, 1][day],
}));
/**
 * A sine keeps the values between 1 and 7 and the same on every run.
 */
const month = Array.from({ length: 31 }, (_, day) => ({
  label: `1/${day + 1}`,
  value: 4 + 3 * Math.sin(day),
}));
const shares = [
  ['开会', 9.5],
  ['写方案', 6],
  ['运动', 3],
  ['陪孩子上兴趣班和来回路上', 2],
  ['其他', 0.5],
].map(([label, value]) => ({ label, value }));
/**
 * The second row has one cell fewer than there are columns, which covers a row that ends early.
 */
const table = {
  type: 'table',
  title: '最忙的三天',
  columns: ['日期', '安排', '时长', '最长的一项'],
  rows: [
    ['1月6日', 5, '6 小时', '重点客户演示彩排和会后讨论'],
    ['1月7日', 3, '4 小时'],
  ],
};

/**
 * The id must match the number in an apply_suggestion mark, or no button appears. An empty list of
 * events still passes as valid data.
 */
const suggestion = (id: string, action: string) =>
  `\`\`\`json\n${JSON.stringify({ user_data: { suggestion_id: id, action, suggestion: '', event_ids: [] } })}\n\`\`\``;
const suggestions: MarkdownAnswer = {
  kind: 'markdown',
  holds: 'suggestions',
  markdown: `1月7日的**站会**和**看牙**撞了。\n\n- 把站会改到 17:30 [apply_suggestion:1]\n- 或者取消站会 [apply_suggestion:2]\n\n${suggestion('1', 'update')}${suggestion('2', 'delete')}`,
};
