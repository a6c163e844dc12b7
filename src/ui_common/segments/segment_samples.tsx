/*
 * Renders a page of samples that puts each segment control and drop-down into frames of fixed
 * widths, so that its wide, cramped and disabled looks can be compared side by side. Each section
 * keeps its choices in local React state or in tab controllers, and hands the same state to
 * several copies of a control, so a choice made in one frame shows in its siblings. Nothing is
 * stored beyond that. The drop-downs take the presenter from the services context, so the page has
 * to be rendered inside one that provides it.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import CalendarViewMonthOutlined from '@mui/icons-material/CalendarViewMonthOutlined';
import CalendarViewWeekOutlined from '@mui/icons-material/CalendarViewWeekOutlined';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import EventRounded from '@mui/icons-material/EventRounded';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import GridViewOutlined from '@mui/icons-material/GridViewOutlined';
import HistoryRounded from '@mui/icons-material/HistoryRounded';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import ShowChartRounded from '@mui/icons-material/ShowChartRounded';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import TodayOutlined from '@mui/icons-material/TodayOutlined';
import ViewColumnOutlined from '@mui/icons-material/ViewColumnOutlined';
import ViewWeekOutlined from '@mui/icons-material/ViewWeekOutlined';
import Button from '@mui/material/Button';
import Typography from '@mui/material/Typography';
import { type ReactNode, useState } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import { optionSections } from '../menus/option_sections.ts';
import { useService } from '../state/services_context.tsx';
import { AdaptiveSegmentedControl, type SegmentItem } from './adaptive_segmented_control.tsx';
import { DropdownField } from './dropdown_field.tsx';
import { LabelledSegmentRow } from './labelled_segment_row.tsx';
import { ScrollEdgeRow } from './scroll_edge_row.tsx';
import styles from './segment_samples.module.css';
import { SegmentedButtonGroup, type SegmentedButtonOption } from './segmented_button_group.tsx';
import { SlidingSegmentedTabs } from './sliding_segmented_tabs.tsx';
import { TabController } from './tab_controller.ts';
import { TabPages } from './tab_pages.tsx';
import { useTouchScreen } from './use_touch_screen.tsx';
import type { ViewMode } from './view_mode_switch.ts';
import { ViewModeSwitch } from './view_mode_switch.tsx';

/** All segments and drop-downs, at several widths. */
export function SegmentSamples() {
  // State lives in the sections and not here, so a choice renders only its own section again.
  return (
    <main className={styles.page}>
      <Typography variant="h1">分段与下拉</Typography>
      <Switchers />
      <Groups />
      <Tabs />
      <Fields />
    </main>
  );
}

/**
 * Each entry has a `compactIcon`, because `adaptiveLayouts` offers the row of icons only if none
 * is missing. Removing a single one would make the control go straight from labels to the
 * replacement.
 */
const calendarViews: readonly SegmentItem<string>[] = [
  { value: 'day', label: '日', icon: TodayOutlined, compactIcon: TodayOutlined },
  { value: 'days3', label: '3日', icon: ViewWeekOutlined, compactIcon: ViewWeekOutlined },
  { value: 'week', label: '周', icon: CalendarViewWeekOutlined, compactIcon: CalendarViewWeekOutlined },
  { value: 'month', label: '月', icon: CalendarViewMonthOutlined, compactIcon: CalendarViewMonthOutlined },
  { value: 'year', label: '年', icon: CalendarTodayOutlined, compactIcon: CalendarTodayOutlined },
  {
    value: 'list',
    label: '日程',
    icon: FormatListBulletedRounded,
    compactIcon: FormatListBulletedRounded,
  },
];

/**
 * These have no `compactIcon` and are shown without a replacement, so they take the other way to
 * shrink: segments move into the menu from the end, and the current one stays. `Fields` uses the
 * labels again for its row of chips, as keys too, so they must differ.
 */
const todoGroups: readonly SegmentItem<string>[] = [
  { value: 'date', label: '日期', icon: TodayOutlined },
  { value: 'priority', label: '优先级', icon: FlagOutlined },
  { value: 'list', label: '清单', icon: FormatListBulletedRounded },
  { value: 'tag', label: '标签', icon: LabelOutlined },
  { value: 'board', label: '看板', icon: ViewColumnOutlined },
  { value: 'quadrant', label: '四象限', icon: GridViewOutlined },
];

/**
 * One `view` and one `group` serve all frames, so the same choice can be compared at each width.
 */
function Switchers() {
  const [view, setView] = useState('month');
  const [group, setGroup] = useState('date');
  // The control shows this instead of segments when even the icons do not fit. It reads and sets
  // `view` itself, so the choice survives the change of form. It is built anew on each render,
  // which keeps its label and the marked entry up to date.
  const replacement = (
    <DropdownField
      label={calendarViews.find(({ value }) => value === view)?.label ?? ''}
      choices={optionSections(calendarViews, view)}
      onChange={setView}
    />
  );
  // A segment is at least 36 pixels wide with a mouse, so six need 6 * 36 + 8 = 224 or more. The
  // frames of 150 and 80 therefore cannot hold all groups, nor can the one of 120 hold the icons
  // of the views. The widths are also the keys, so none may occur twice within one list.
  return (
    <Section title="视图切换">
      {[560, 400, 320, 240, 150, 80].map(width => (
        <div key={width} className={styles.frame} style={{ width }}>
          <AdaptiveSegmentedControl label="待办分组" value={group} items={todoGroups} onChange={setGroup} />
        </div>
      ))}
      {[480, 300, 120].map(width => (
        <div key={width} className={styles.frame} style={{ width }}>
          <AdaptiveSegmentedControl
            label="日历视图"
            value={view}
            items={calendarViews}
            onChange={setView}
            compactReplacement={replacement}
          />
        </div>
      ))}
      <div className={styles.frame}>
        <AdaptiveSegmentedControl
          dense
          label="日历视图"
          value={view}
          items={calendarViews}
          onChange={setView}
        />
      </div>
    </Section>
  );
}

/**
 * Both options need an icon: `measureButtonSegments` drops the labels only if every option has
 * one.
 */
const details: readonly SegmentedButtonOption<string>[] = [
  { value: 'entries', label: '追踪详情', icon: FormatListBulletedRounded },
  { value: 'charts', label: '图表统计', icon: BarChartRounded },
];

/**
 * Without icons there is nothing to fall back on, so in a narrow frame the segments shrink and
 * their letters get smaller. At 160 pixels, four segments share 160 - 4 = 156, which is 39 each on
 * average.
 */
const reminders: readonly SegmentedButtonOption<string>[] = [
  { value: 'beforeStart', label: '开始前' },
  { value: 'afterStart', label: '开始后' },
  { value: 'beforeEnd', label: '结束前' },
  { value: 'absoluteTime', label: '指定时间' },
];

function Groups() {
  const [detail, setDetail] = useState('entries');
  const [kind, setKind] = useState('beforeStart');
  // Starts at 'default' so that the settings button is seen in its active colour; choosing
  // 'source' turns it back to the plain one.
  const [source, setSource] = useState('default');
  // `null` means not answered yet and matches neither option, so the group starts with nothing
  // chosen. It must not be confused with `false`, which is the answer "否".
  const [answer, setAnswer] = useState<boolean | null>(null);
  const [chart, setChart] = useState('line');
  // Fingers need wider segments, and 44 and 36 are the same least widths that `adaptiveLayouts`
  // uses. Two icons of 44 take 88 + 4 = 92 pixels, so they still fit the narrowest frame of 110.
  const isTouch = useTouchScreen();
  // The settings button appears only if `onSettings` is given, hence the empty function. The last
  // two groups show both ways to disable: a single option in the chart group, then a whole group,
  // which needs no state because its value is fixed.
  return (
    <Section title="选项">
      {[300, 180, 110].map(width => (
        <div key={width} className={styles.frame} style={{ width }}>
          <SegmentedButtonGroup
            label="内容"
            value={detail}
            options={details}
            onChange={setDetail}
            style="tonal"
            equalWidths
            iconOnlyFallback
            minSegmentWidth={isTouch ? 44 : 36}
          />
        </div>
      ))}
      {[340, 240, 160].map(width => (
        <div key={width} className={styles.frame} style={{ width }}>
          <SegmentedButtonGroup label="提醒时间" value={kind} options={reminders} onChange={setKind} expand />
        </div>
      ))}
      <LabelledSegmentRow
        label="提醒"
        labelWidth={36}
        value={source}
        options={[
          { value: 'source', label: '源提醒' },
          { value: 'default', label: '默认提醒' },
        ]}
        onChange={setSource}
        settingsTooltip="提醒设置"
        settingsActive={source === 'default'}
        onSettings={() => {}}
      />
      <div className={styles.line}>
        <SegmentedButtonGroup
          label="这一天来月经了吗？"
          value={answer}
          options={[
            {
              value: true,
              label: '是',
              tooltip: '这一天来月经了',
              selectedColor: '#e5484d',
              selectedForeground: '#fff',
            },
            { value: false, label: '否', tooltip: '这一天没有来月经' },
          ]}
          onChange={setAnswer}
          equalWidths
          minSegmentWidth={44}
        />
        <SegmentedButtonGroup
          label="图表"
          value={chart}
          options={[
            { value: 'line', label: '折线图', icon: ShowChartRounded },
            { value: 'bar', label: '柱状图', icon: BarChartRounded, enabled: false },
          ]}
          onChange={setChart}
        />
        <SegmentedButtonGroup
          label="标签"
          enabled={false}
          value="any"
          options={[
            { value: 'any', label: '任一' },
            { value: 'all', label: '全部' },
          ]}
          onChange={() => {}}
        />
      </div>
    </Section>
  );
}

/**
 * The entries have no value of their own, since tabs go by their place in the list. The frames
 * below take `slice(2, 5)`, the three from '生日' to '倒数日'.
 */
const kinds = [
  { label: '日程', icon: EventRounded },
  { label: '待办', icon: CheckCircleOutlineRounded },
  { label: '生日', icon: CakeOutlined },
  { label: '纪念日', icon: FavoriteBorderRounded },
  { label: '倒数日', icon: TimerOutlined },
  { label: '追踪', icon: HistoryRounded },
];

/**
 * Supplies both the tabs and the pages, so that the two match in number and order.
 */
const tools = [{ label: '日期间隔' }, { label: '日期推算' }, { label: '公农历换算' }];

function Tabs() {
  // The initializer function makes the controller once and keeps it across renders; a new one each
  // time would lose the current tab. The setter is left out because the controller itself is never
  // replaced. It joins the tabs, their pages and the two frames below, which works because each of
  // them has three entries.
  const [controller] = useState(() => new TabController());
  const [kind] = useState(() => new TabController(3));
  // The disabled row at the end is bound to the same controller as the three frames above it.
  return (
    <Section title="标签页">
      <div className={styles.pages}>
        <SlidingSegmentedTabs label="日期计算" controller={controller} tabs={tools} />
        <TabPages
          controller={controller}
          pages={tools.map(({ label }) => ({ label, content: <Button>{label}</Button> }))}
        />
      </div>
      {[340, 220].map(width => (
        <div key={width} className={styles.frame} style={{ width }}>
          <SlidingSegmentedTabs label="特殊日子" controller={controller} tabs={kinds.slice(2, 5)} />
        </div>
      ))}
      {[560, 360, 230].map(width => (
        <div key={width} className={styles.frame} style={{ width }}>
          <SlidingSegmentedTabs label="类型" controller={kind} tabs={kinds} sizeByContent />
        </div>
      ))}
      <SlidingSegmentedTabs label="类型" controller={kind} tabs={kinds} sizeByContent enabled={false} />
    </Section>
  );
}

/**
 * Value and label are the same text, so the state can be shown as the label without a lookup. The
 * last name has 16 characters, about 16 * 13 = 208 pixels at the default size, so it does not fit
 * the fields limited to 200 and 160.
 */
const lists = ['收件箱', '工作', '第三季度新品发布会与媒体沟通清单'].map(label => ({ value: label, label }));

function Fields() {
  const presenter = useService(presenterKey);
  const [list, setList] = useState('收件箱');
  const [mode, setMode] = useState<ViewMode>('list');
  // Built from the current `list` on each render and shared by the fields and chips. Those without
  // an `onChange` open the menu too, but a choice there changes nothing.
  const choices = optionSections(lists, list);
  // The tonal field passes `onClick`, which takes the place of the menu, so it needs no choices.
  // Both switches share `mode` and change together.
  return (
    <Section title="下拉与滚动">
      <div className={styles.line}>
        <DropdownField label={list} choices={choices} onChange={setList} dotColor="#2e90fa" maxWidth={200} />
        <DropdownField label={list} choices={choices} onChange={setList} look="compact" maxWidth={160} />
        <DropdownField label="按名称" choices={choices} icon={FlagOutlined} minWidth={120} />
        <DropdownField label="新建清单" look="tonal" onClick={() => {}} />
      </div>
      <div className={styles.line}>
        <ViewModeSwitch mode={mode} onChange={setMode} />
        <ViewModeSwitch
          compact
          mode={mode}
          onChange={setMode}
          onListOptions={async anchor => {
            // The result is dropped and 'summary' is fixed as the current option, so the menu
            // looks the same each time it opens.
            await presenter.showAnchoredMenu(
              optionSections(
                [
                  { value: 'summary', label: '显示摘要' },
                  { value: 'titles', label: '紧凑列表' },
                ],
                'summary',
              ),
              anchor,
            );
          }}
        />
      </div>
      <div className={styles.frame} style={{ width: 320 }}>
        <ScrollEdgeRow>
          <div className={styles.chips}>
            {todoGroups.map(({ label }) => (
              <DropdownField key={label} label={label} choices={choices} />
            ))}
          </div>
        </ScrollEdgeRow>
      </div>
    </Section>
  );
}

/**
 * The title is an `h2` whatever its variant looks like, which keeps the outline in order below the
 * `h1` of the page.
 */
function Section({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section className={styles.section}>
      <Typography variant="subtitle1" component="h2">
        {title}
      </Typography>
      {children}
    </section>
  );
}
