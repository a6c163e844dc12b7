import Collapse from '@mui/material/Collapse';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SwitchRow, useSettings } from './setting_rows.tsx';

/** 智能设置 */
export function SmartSettingsSection() {
  const { aiSmartDateParseEnabled } = useSettings();
  return (
    <SettingsGroup>
      <SwitchRow
        setting="aiSmartDateParseEnabled"
        title="智能识别输入的日期"
        subtitle="输入“今晚8点去吃火锅”将自动识别日程时间"
      />
      <Collapse in={aiSmartDateParseEnabled} unmountOnExit>
        <SwitchRow
          setting="aiStripDateFromTitle"
          title="移除文本中的日期"
          subtitle="开启后“今晚8点去吃火锅”保存为“去吃火锅”"
        />
      </Collapse>
    </SettingsGroup>
  );
}
