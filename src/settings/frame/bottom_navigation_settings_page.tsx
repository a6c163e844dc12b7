import AddCircleOutlineRounded from '@mui/icons-material/AddCircleOutlineRounded';
import DragIndicatorRounded from '@mui/icons-material/DragIndicatorRounded';
import RemoveCircleOutlineRounded from '@mui/icons-material/RemoveCircleOutlineRounded';
import Button from '@mui/material/Button';
import { type ReactNode, useRef } from 'react';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { tabColor, tabIcon, tabLabel } from '../../ui_common/pages/tab_icons.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useDragToSort, useRowsToSort } from '../../ui_common/sorting/use_drag_to_sort.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { SwitchRow } from '../panes/setting_rows.tsx';
import { BottomNavigationState, mostTabs, restoreDefaultTabs } from './bottom_navigation.ts';
import styles from './bottom_navigation_settings_page.module.css';

/** 底部导航栏: the tabs of the phone's bar and their order. */
export function BottomNavigationSettingsPage() {
  const bar = useViewState(BottomNavigationState, {
    settings: useService(appSettingsKey),
    pages: useService(pageOpenerKey),
  });
  const { tabIds, offeredIds, mayAdd, mayRemove } = bar;
  const list = useRef<HTMLUListElement>(null);
  const move = (from: number, to: number) => bar.move(from, to);
  const handle = useDragToSort(move);
  useRowsToSort(list, move);
  const isAssistantOffered = useNotifier(useService(assistantEntryKey).isOffered);
  return (
    <>
      {usePhoneLayout() && isAssistantOffered && (
        <SettingsGroup title="AI 助手">
          <SwitchRow
            setting="showMobileAiButton"
            title="显示 AI 助手按钮"
            subtitle="导航栏最左侧的 AI 快捷入口"
          />
        </SettingsGroup>
      )}
      <SettingsGroup title="已启用" note={`${tabIds.length}/${mostTabs} · 长按拖拽排序`}>
        <ul ref={list} className={styles.tabs}>
          {tabIds.map(id => (
            <li key={id}>
              <TabRow id={id}>
                {mayRemove && (
                  <CvAppBarActionButton
                    icon={<RemoveCircleOutlineRounded />}
                    tooltip="移除"
                    aria-label={`移除${tabLabel(id)}`}
                    className={styles.remove ?? ''}
                    onClick={() => bar.remove(id)}
                  />
                )}
                <CvAppBarActionButton
                  icon={<DragIndicatorRounded />}
                  tooltip={`拖动排序${tabLabel(id)}`}
                  className={styles.handle ?? ''}
                  onClick={() => {}}
                  {...handle}
                />
              </TabRow>
            </li>
          ))}
        </ul>
      </SettingsGroup>
      {offeredIds.length > 0 && (
        <SettingsGroup
          title="可添加"
          note={mayAdd ? '点击添加' : '已达上限'}
          footnote="最少保留 2 个，最多 5 个。调整后即时生效。"
        >
          {offeredIds.map(id => (
            <TabRow key={id} id={id}>
              <CvAppBarActionButton
                icon={<AddCircleOutlineRounded />}
                tooltip="添加"
                aria-label={`添加${tabLabel(id)}`}
                className={styles.add ?? ''}
                {...(mayAdd && { onClick: () => bar.add(id) })}
              />
            </TabRow>
          ))}
        </SettingsGroup>
      )}
    </>
  );
}

interface TabRowProps {
  readonly id: string;
  readonly children: ReactNode;
}

function TabRow({ id, children }: TabRowProps) {
  const Icon = tabIcon(id);
  const color = tabColor(id);
  return (
    <SettingsRow
      title={tabLabel(id)}
      icon={<Icon />}
      // The colour of the tab, a little nearer to that of the text, so that it is seen in the dark as well.
      iconColor={color && `color-mix(in srgb, ${color}, var(--cv-text) 25%)`}
      trailing={children}
    />
  );
}

export function RestoreTabsButton() {
  const settings = useService(appSettingsKey);
  return <Button onClick={() => restoreDefaultTabs(settings)}>恢复默认</Button>;
}
