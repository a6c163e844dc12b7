/*
 * Puts the outside tools row into the gallery. Its switch is backed by local state that starts
 * off, so flipping it changes no stored setting.
 */
import { useState } from 'react';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { OutsideToolsRow } from './outside_tools_row.tsx';

function Row() {
  const [isOn, setOn] = useState(false);
  return (
    <SettingsGroup>
      <OutsideToolsRow value={isOn} onChange={setOn} />
    </SettingsGroup>
  );
}

export const screen: RegisteredScreen = { title: '外部工具', views: { 智能设置: () => <Row /> } };
