import CloudDoneOutlined from '@mui/icons-material/CloudDoneOutlined';
import CloudOffOutlined from '@mui/icons-material/CloudOffOutlined';
import CloudOutlined from '@mui/icons-material/CloudOutlined';
import CloudSyncOutlined from '@mui/icons-material/CloudSyncOutlined';
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import LoginRounded from '@mui/icons-material/LoginRounded';
import SyncRounded from '@mui/icons-material/SyncRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { CloudSyncModule } from '../../app_state/enumerations.ts';
import { syncScopes } from '../../cloud/sync_scopes.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { SwitchRow } from '../panes/setting_rows.tsx';
import styles from './cloud_sync_settings_card.module.css';
import { CloudSyncSettingsState } from './cloud_sync_settings_card.ts';

const icons = {
  off: CloudOffOutlined,
  cloud: CloudOutlined,
  failed: ErrorOutlineRounded,
  syncing: CloudSyncOutlined,
  done: CloudDoneOutlined,
};

/** 云同步: its state, and what is kept in step. */
export function CloudSyncSettingsCard() {
  const card = useViewState(CloudSyncSettingsState, useContext(ServicesContext));
  const { settings } = card;
  return (
    <>
      <StatusPanel card={card} />
      <SettingsGroup title="此设备">
        <SwitchRow
          setting="enableCloudSync"
          title="此设备云同步"
          subtitle="关闭后暂停此设备同步，本机与云端数据保留。"
        />
      </SettingsGroup>
      <SettingsGroup
        title="同步内容"
        footnote="分类开关同时控制上传和下载。关闭后保留已有数据与待同步更改，重新开启后继续同步。"
      >
        {CloudSyncModule.values.map(module => (
          <SettingsSwitchRow
            key={module}
            title={syncScopes[module].title}
            subtitle={syncScopes[module].description}
            value={settings.isSyncScopeEnabled(module)}
            onChange={
              settings.enableCloudSync ? isOn => settings.setSyncScopeEnabled(module, isOn) : undefined
            }
          />
        ))}
      </SettingsGroup>
    </>
  );
}

function StatusPanel({ card }: { readonly card: CloudSyncSettingsState }) {
  const { situation, isSignedIn, isSyncing, periodsProblem } = card;
  const Icon = icons[situation.icon];
  return (
    <section className={`${styles.panel} ${card.hasFailed ? styles.failed : ''}`} aria-label="同步状态">
      <div className={styles.head}>
        <span className={styles.badge}>
          <Icon />
        </span>
        <h2 aria-live="polite">{situation.title}</h2>
        <Button
          variant="contained"
          color={card.hasFailed ? 'error' : 'primary'}
          disableElevation
          startIcon={isSignedIn ? <SyncRounded /> : <LoginRounded />}
          disabled={card.isPaused || isSyncing}
          className={styles.action ?? ''}
          onClick={() => card.press()}
        >
          {isSignedIn ? (isSyncing ? '同步中…' : '立即同步') : '登录账号'}
        </Button>
      </div>
      <p>{situation.text}</p>
      {periodsProblem !== null && <p className={styles.problem}>{periodsProblem}</p>}
    </section>
  );
}
