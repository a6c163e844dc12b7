/*
 * Draws what a wide page shows beside the list while no tracker is open: numbers, templates for a
 * quick start and a tour of features, or an invitation while there are no trackers. The numbers
 * come from the page's cached counts, and the page draws this again when they are replaced.
 * Choosing a template passes it to `createTracker` with the services from context. The page leaves
 * this out until the trackers are read, so a count of zero is not mistaken for one that is still
 * unknown.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import DateRangeRounded from '@mui/icons-material/DateRangeRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import InsertChartOutlinedRounded from '@mui/icons-material/InsertChartOutlinedRounded';
import LockOutlined from '@mui/icons-material/LockOutlined';
import ShowChartRounded from '@mui/icons-material/ShowChartRounded';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import TodayRounded from '@mui/icons-material/TodayRounded';
import { useContext, useRef } from 'react';
import { useRowKeys } from '../../ui_common/lists/use_row_keys.tsx';
import { type Feature, FeatureTiles } from '../../ui_common/quick_start/features.tsx';
import { OverviewFrame } from '../../ui_common/quick_start/overview_frame.tsx';
import { SectionTitle } from '../../ui_common/quick_start/section_title.tsx';
import { StatCards } from '../../ui_common/quick_start/stat_cards.tsx';
import { TemplateStrip } from '../../ui_common/quick_start/templates.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { TrackerDataMenu } from '../csv/tracker_data_menu.tsx';
import { createTracker } from '../list/create_tracker.tsx';
import { FirstTracker } from './first_tracker.tsx';
import { FullScreenToggle } from './full_screen_toggle.tsx';
import { NewTrackerButton } from './new_tracker_button.tsx';
import { quickStartTemplates } from './quick_start_templates.tsx';
import type { TrackerPageState } from './tracker_page.ts';

/**
 * Plain text and icons without handlers: the tiles explain, they do not lead anywhere from here.
 */
const features: readonly Feature[] = [
  { title: '习惯打卡', text: '每天坚持，养成好习惯', icon: CheckCircleOutlineRounded },
  { title: '数值追踪', text: '自动绘制变化趋势', icon: ShowChartRounded },
  { title: '间隔提醒', text: '距今多久一目了然', icon: TimerOutlined },
  { title: '日历联动', text: '在日历上直观查看', icon: CalendarMonthOutlined },
  { title: '私密加锁', text: '保护敏感数据', icon: LockOutlined },
  { title: '趋势图表', text: '记录可视化分析', icon: InsertChartOutlinedRounded },
];

/**
 * Made once when the module loads, so each draw hands the strip the same list.
 */
const templates = quickStartTemplates(4, 2);

/** Fills the right half of a wide page while no tracker is open. */
export function TrackerOverview({ page }: { readonly page: TrackerPageState }) {
  const services = useContext(ServicesContext);
  // These do not follow the chosen group: with one of three trackers in the chosen group and all
  // three recorded today, `today` is still 3. An empty group therefore does not bring up the
  // invitation for a first tracker.
  const { all, today, last7Days } = page.counts.ofTime;
  const frame = useRef<HTMLDivElement>(null);
  // The keys are those of the whole overview: the templates change once there is a first tracker.
  const keys = useRowKeys(frame);
  // Stands outside the choice below, so the full screen toggle and the data menu are also there
  // before the first tracker exists.
  const header = (
    <>
      <FullScreenToggle page={page} />
      <SectionTitle text="数据概览" trailing={<TrackerDataMenu />} />
    </>
  );
  // The cards keep this order. The first one passes no colour and leaves it to `StatCards`.
  const stats = [
    { label: '总追踪', count: all, icon: FormatListBulletedRounded },
    { label: '今日', count: today, icon: TodayRounded, color: 0xff26a69a },
    { label: '近7天', count: last7Days, icon: DateRangeRounded, color: 0xff5c6bc0 },
  ];
  // The element exists to carry the ref and the key handlers. With `display: contents` it makes no
  // box, so the frame is laid out as if it stood directly in the parent.
  return (
    <div ref={frame} style={{ display: 'contents' }} {...keys}>
      <OverviewFrame header={header}>
        {all === 0 ? (
          <FirstTracker isSinglePane={false} />
        ) : (
          <>
            <StatCards stats={stats} />
            <SectionTitle text="快速新建" trailing={<NewTrackerButton />} />
            <TemplateStrip
              templates={templates}
              onChoose={({ template }) => createTracker(services, template)}
            />
            <SectionTitle text="功能速览" />
            <FeatureTiles features={features} />
          </>
        )}
      </OverviewFrame>
    </div>
  );
}
