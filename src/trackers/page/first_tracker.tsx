/*
 * Fills the tracker page while it has no trackers: a few templates to start from, a button for a
 * tracker without one, and a welcome text where the page has two panes. A chosen template goes
 * straight to createTracker together with the services from the context.
 */
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import InsertChartOutlinedRounded from '@mui/icons-material/InsertChartOutlinedRounded';
import ShowChartRounded from '@mui/icons-material/ShowChartRounded';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import { useContext } from 'react';
import { FeatureChip } from '../../ui_common/quick_start/features.tsx';
import { FirstStepsPage } from '../../ui_common/quick_start/first_steps_page.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { createTracker } from '../list/create_tracker.tsx';
import styles from './first_tracker.module.css';
import { NewTrackerButton } from './new_tracker_button.tsx';
import { quickStartTemplates } from './quick_start_templates.tsx';

/**
 * Up to four check-in templates followed by up to two numeric ones. Worked out once when the
 * module loads, so each drawing passes on the same array.
 */
const templates = quickStartTemplates(4, 2);

/** Offers templates where there are no trackers yet. */
export function FirstTracker({ isSinglePane }: { readonly isSinglePane: boolean }) {
  const services = useContext(ServicesContext);
  return (
    <FirstStepsPage
      hint="选择模板，一键开始追踪"
      action={<NewTrackerButton />}
      templates={templates}
      onChoose={({ template }) => createTracker(services, template)}
    >
      {!isSinglePane && <Welcome />}
    </FirstStepsPage>
  );
}

/**
 * Purely decorative: the chips have no handlers, and FirstTracker leaves the whole block out on a
 * single pane.
 */
function Welcome() {
  return (
    <div className={styles.welcome}>
      <ShowChartRounded className={styles.mark} />
      <h2>追踪</h2>
      <p>打卡、记录数值、追踪间隔——让每件事都有迹可循</p>
      <div className={styles.chips}>
        <FeatureChip icon={CheckCircleOutlineRounded} label="习惯打卡" />
        <FeatureChip icon={ShowChartRounded} label="数值追踪" />
        <FeatureChip icon={TimerOutlined} label="间隔提醒" />
        <FeatureChip icon={InsertChartOutlinedRounded} label="趋势图表" />
      </div>
    </div>
  );
}
