/*
 * Two segmented rows for how trackers are shown. SegmentsRow gets the key of the setting and its
 * options; the values are what is chosen between, and the labels are just what the user reads.
 */
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SegmentsRow } from './setting_rows.tsx';

/** 追踪设置 */
export function TrackerListSettingsSection() {
  return (
    <SettingsGroup>
      <SegmentsRow
        setting="recordDisplayMode"
        title="显示模式"
        subtitle="追踪列表的展示形式"
        options={[
          { value: 'list', label: '列表模式' },
          { value: 'grid', label: '宫格模式' },
        ]}
      />
      <SegmentsRow
        setting="recordDefaultChartType"
        title="默认图表类型"
        subtitle="打开追踪详情时首先显示的图表"
        options={[
          { value: 'line', label: '折线图' },
          { value: 'bar', label: '柱状图' },
        ]}
      />
    </SettingsGroup>
  );
}
