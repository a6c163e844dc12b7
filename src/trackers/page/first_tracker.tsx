import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import InsertChartOutlinedRounded from '@mui/icons-material/InsertChartOutlinedRounded';
import ShowChartRounded from '@mui/icons-material/ShowChartRounded';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import { useContext } from 'react';
import { FeatureChip } from '../../ui_common/quick_start/features.tsx';
import { SectionTitle } from '../../ui_common/quick_start/section_title.tsx';
import { TemplateGrid } from '../../ui_common/quick_start/templates.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { createTracker } from '../list/create_tracker.tsx';
import styles from './first_tracker.module.css';
import { NewTrackerButton } from './new_tracker_button.tsx';
import { quickStartTemplates } from './quick_start_templates.tsx';

const templates = quickStartTemplates(4, 2);

/** Stands where there are no trackers yet. */
export function FirstTracker({ isSinglePane }: { readonly isSinglePane: boolean }) {
  const services = useContext(ServicesContext);
  return (
    <div className={styles.page}>
      <div className={styles.column}>
        {!isSinglePane && <Welcome />}
        <SectionTitle text="快速开始" isLarge trailing={<NewTrackerButton />} />
        <p className={styles.hint}>选择模板，一键开始追踪</p>
        <TemplateGrid templates={templates} onChoose={({ template }) => createTracker(services, template)} />
      </div>
    </div>
  );
}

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
