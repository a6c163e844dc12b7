import { useContext } from 'react';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { DesktopRowsState } from './desktop_rows.ts';
import { SwitchRow } from './setting_rows.tsx';

/** The rows 开机自启 and for the icon in the tray, on devices that have such things. */
export function DesktopRows() {
  const services = useContext(ServicesContext);
  const rows = useViewState(DesktopRowsState, { services });
  const { icon, startsAtLogIn } = rows.abilities;
  if (!icon && startsAtLogIn === null) return null;
  return (
    <SettingsGroup>
      {startsAtLogIn !== null && (
        <SettingsSwitchRow
          title="开机自启"
          subtitle="开启后，系统启动时自动运行本软件"
          value={startsAtLogIn}
          busy={rows.isBusy}
          onChange={isOn => rows.startAtLogIn(isOn)}
        />
      )}
      {icon && (
        <SwitchRow setting="enableTrayIcon" title="任务栏图标" subtitle="关闭后将不在系统任务栏显示图标" />
      )}
    </SettingsGroup>
  );
}
