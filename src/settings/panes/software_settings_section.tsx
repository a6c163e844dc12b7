import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { DesktopRows } from './desktop_rows.tsx';
import { launchTabIds } from './launch_tabs.ts';
import { ChoiceRow, SegmentsRow, SwitchRow, useSettings } from './setting_rows.tsx';

/** 软件设置 */
export function SoftwareSettingsSection() {
  const { homeTabMode, mobileNavTabs } = useSettings();
  const isPhone = usePhoneLayout();
  const launchIds = launchTabIds(isPhone, mobileNavTabs, useService(pageOpenerKey));
  return (
    <>
      <DesktopRows />
      <SettingsGroup>
        <SegmentsRow
          setting="datePickerStyle"
          title="日期选择器风格"
          subtitle="新建日程/待办等纯公历日期选择使用的交互样式"
          options={[
            { value: 'calendar', label: '日历视图' },
            { value: 'dropdown', label: '下拉选择' },
          ]}
        />
        <ChoiceRow
          setting="dateCardPriorityProgress"
          title="日期卡片显示进度"
          subtitle="日期详情卡片中第一个展示的进度类型"
          options={[
            { value: 'year', label: '年进度' },
            { value: 'month', label: '月进度' },
            { value: 'week', label: '周进度' },
            { value: 'day', label: '日进度' },
            { value: 'life', label: '人生进度' },
          ]}
        />
        {isPhone && 'vibrate' in navigator && (
          <SwitchRow
            setting="hapticFeedbackEnabled"
            title="触感反馈"
            subtitle="操作时震动反馈（如拖动、点击等）"
          />
        )}
        <ChoiceRow
          setting="homeTabMode"
          title="启动页面"
          subtitle="启动 App 时默认显示的页面"
          options={[
            { value: '__last__', label: '上次使用' },
            ...launchIds.map(id => ({ value: id, label: tabLabel(id), icon: tabIcon(id) })),
          ]}
          otherwise={tabLabel(homeTabMode) || '上次使用'}
        />
        <ChoiceRow
          setting="formAllDayMode"
          title="全天状态"
          subtitle="新建日程/待办时的默认全天状态"
          options={[
            { value: '__last__', label: '上次使用' },
            { value: 'false', label: '关' },
            { value: 'true', label: '开' },
          ]}
        />
      </SettingsGroup>
    </>
  );
}
