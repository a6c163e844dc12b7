import CircleRounded from '@mui/icons-material/CircleRounded';
import { useContext } from 'react';
import { TodoPriority } from '../../app_state/enumerations.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import { priorityColor } from '../../events/range/view_entry.ts';
import { ChoiceField } from '../../form_parts/choice_field.tsx';
import { playCompletionSound, warmUpCompletionSound } from '../../reminders/sounds/completion_sound.ts';
import { priorityIcon } from '../../todos/priority/show_priority_popup.tsx';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { presetTagsLabel, setPresetTags } from './preset_tags.ts';
import { ChoiceRow, SwitchRow, useSettings } from './setting_rows.tsx';
import { TodoTagPopup } from './todo_tag_popup.tsx';

const sounds = [
  { value: 'ding', label: '叮' },
  { value: 'success', label: '成功' },
  { value: 'click', label: '点击' },
  { value: 'correct', label: '正确' },
  { value: 'notification', label: '通知' },
] as const;

const priorities = TodoPriority.values.map((priority, index) => ({
  value: String(index),
  label: ['无', '低', '中', '高'][index] ?? '',
  icon: priorityIcon(priority),
  iconColor: priorityColor(priority),
}));

const lastUsed = { value: '__last__', label: '上次使用' };

/** 待办设置 */
export function TodoSettingsSection() {
  const lists = useService(todoAccountStoreKey);
  useNotifier(lists.revision);
  return (
    <>
      <SettingsGroup>
        <SwitchRow
          setting="todoExpandSubtasksDefault"
          title="默认展开子任务"
          subtitle="列表加载时自动展开包含子任务的待办"
        />
        <CompletionSoundSwitch />
        <ChoiceRow
          setting="todoItemTitleLines"
          title="标题显示行数"
          subtitle="列表中每条待办标题的最大显示行数"
          options={[
            { value: '1', label: '单行' },
            { value: '2', label: '两行' },
            { value: 'full', label: '完整' },
          ]}
        />
        <CompletionSoundStyle />
      </SettingsGroup>
      <SettingsGroup>
        <ChoiceRow
          setting="formPriorityMode"
          title="待办优先级"
          subtitle="新建待办时的默认优先级"
          options={[lastUsed, ...priorities]}
          otherwise={lastUsed.label}
        />
        <PresetTagsRow />
        <ChoiceRow
          setting="formListMode"
          title="待办清单"
          subtitle="新建待办时的默认清单"
          options={[
            lastUsed,
            ...lists.allTodoLists.map(({ id, name, color }) => ({
              value: id,
              label: name,
              icon: CircleRounded,
              iconColor: color,
            })),
          ]}
          otherwise="默认清单"
        />
      </SettingsGroup>
    </>
  );
}

function CompletionSoundSwitch() {
  const services = useContext(ServicesContext);
  const settings = useSettings();
  // 声音与提醒 has 无 among the sounds, in place of this switch.
  const isSilent = settings.todoCompletionSound === 'none';

  function change(isOn: boolean) {
    settings.change({
      todoCompletionSoundEnabled: isOn,
      ...(isOn && isSilent && { todoCompletionSound: 'ding' }),
    });
    playCompletionSound(services);
  }

  return (
    <SettingsSwitchRow
      title="完成提示音"
      subtitle="勾选待办时播放提示音"
      value={settings.todoCompletionSoundEnabled && !isSilent}
      onChange={change}
    />
  );
}

function CompletionSoundStyle() {
  const services = useContext(ServicesContext);
  const settings = useSettings();
  return (
    <SettingsRow
      title="提示音样式"
      subtitle="选择完成音效"
      trailing={
        <ChoiceField<AppSettings['todoCompletionSound']>
          label="提示音样式"
          value={settings.todoCompletionSound}
          options={sounds}
          otherwise="叮"
          onChange={todoCompletionSound => {
            settings.change({ todoCompletionSound });
            void warmUpCompletionSound(services);
            playCompletionSound(services, { isSample: true });
          }}
        />
      }
    />
  );
}

function PresetTagsRow() {
  const settings = useSettings();
  const presenter = useService(presenterKey);
  const tags = useService(todoTagManagerKey);
  useNotifier(tags.revision);
  const label = presetTagsLabel(settings, tags);

  async function choose(field: HTMLElement) {
    const isLastUsed = await presenter.showAdaptiveFormSheet<boolean>(
      '待办标签',
      close => <TodoTagPopup onLastUsedChosen={() => close(true)} />,
      { anchor: field, maxWidth: 280 },
    );
    if (isLastUsed) setPresetTags(settings, null);
  }

  return (
    <SettingsRow
      title="待办标签"
      subtitle="新建待办时的默认标签"
      trailing={
        <DropdownField
          label={label}
          semanticLabel={`待办标签：${label}`}
          height={34}
          onClick={event => choose(event.currentTarget)}
        />
      }
    />
  );
}
