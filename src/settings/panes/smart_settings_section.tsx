import Collapse from '@mui/material/Collapse';
import { useContext, useEffect, useState } from 'react';
import { watchClipboard } from '../../ai/offers/watch_clipboard.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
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
      <ClipboardRow />
    </SettingsGroup>
  );
}

function ClipboardRow() {
  const services = useContext(ServicesContext);
  const { autoWatchClipboard } = useSettings();
  const isOffered = useNotifier(services.get(assistantEntryKey).isOffered);
  const [canBeWatched, setCanBeWatched] = useState<boolean | null>(null);
  useEffect(() => {
    void services.get(deviceKey).clipboard.canBeWatched().then(setCanBeWatched);
  }, [services]);
  return (
    isOffered &&
    canBeWatched !== null && (
      <SettingsSwitchRow
        title="自动监听剪贴板"
        subtitle={canBeWatched ? '复制文字后自动填入 AI 输入框' : '这个浏览器不允许自动读取剪贴板'}
        value={canBeWatched && autoWatchClipboard}
        onChange={canBeWatched ? isOn => watchClipboard(services, isOn) : undefined}
      />
    )
  );
}
