import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { ChoiceRow, SegmentsRow } from './setting_rows.tsx';

/** 便签设置 */
export function NoteListSettingsSection() {
  return (
    <SettingsGroup>
      <SegmentsRow
        setting="noteDisplayMode"
        title="显示模式"
        subtitle="便签列表的展示形式"
        options={[
          { value: 'list', label: '列表模式' },
          { value: 'grid', label: '宫格模式' },
        ]}
      />
      <ChoiceRow
        setting="noteSortMode"
        title="排序方式"
        subtitle="便签列表的默认排序顺序"
        options={[
          { value: 'updatedAt', label: '最近编辑' },
          { value: 'createdAt', label: '最近创建' },
          { value: 'title', label: '标题字母' },
        ]}
      />
      <SegmentsRow
        setting="notePreviewLines"
        title="卡片预览行数"
        subtitle="便签列表中显示内容预览的行数"
        options={[
          { value: 1, label: '1行' },
          { value: 2, label: '2行' },
          { value: 3, label: '3行' },
        ]}
      />
    </SettingsGroup>
  );
}
