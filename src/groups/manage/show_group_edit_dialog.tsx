/*
 * Shows one form for three cases: a new group, an existing one or the default group. The form
 * hands its label to `save`, and the uuid that comes back closes the sheet and becomes the result.
 * An error becomes a text for the form instead, and the sheet stays open.
 */
import type { Services } from '../../app_state/services.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Label } from '../../ui_common/labels/label_editor.ts';
import { LabelEditor } from '../../ui_common/labels/label_editor.tsx';
import { type EntityGroupStore, GroupError } from '../store/entity_group_store.ts';
import { type NoteGroupEntity, standardGroupColor } from '../store/group_entity.ts';

interface EditedGroup {
  /** The group to edit. Without one a new group is made. */
  readonly group?: NoteGroupEntity | undefined;
  /**
   * Not to be combined with `group`: the form would start with the default group's label, but the
   * save would go to `group`.
   */
  readonly isDefault?: boolean;
}

/**
 * Asks for name and colour of a group and stores them. Gives its uuid, '' for the default group; null when the user
 * turned away.
 */
export function showGroupEditDialog(
  services: Services,
  groups: EntityGroupStore,
  { group, isDefault = false }: EditedGroup = {},
): Promise<string | null> {
  const { generation } = groups;
  const before: Label = isDefault
    ? { name: groups.defaultGroupName, color: groups.defaultGroupColor }
    : (group ?? { name: '', color: standardGroupColor });

  async function save({ name, color }: Label, changes: Changes<Label>): Promise<string> {
    // The form can stay open across a switch of account. Storing then would write into the wrong
    // account's groups, so it ends in a message.
    if (generation !== groups.generation) throw new GroupError('账号已切换');
    if (!group && !isDefault) return groups.createGroup(name, color);
    // Both edit methods take name and colour in this order, so one tuple serves either.
    const changed = [changes.name, changes.color] as const;
    await (group ? groups.editGroup(group.uuid, ...changed) : groups.editDefaultGroup(...changed));
    return group?.uuid ?? '';
  }

  const title = isDefault ? '编辑默认分组' : group ? '编辑分组' : '新建分组';
  return services.get(presenterKey).showAdaptiveFormSheet<string>(
    title,
    close => (
      <LabelEditor
        noun="分组"
        label={before}
        emptyNameText="请输入分组名称"
        hint={isDefault ? `未指定分组的${groups.kindLabel}会归入此处` : undefined}
        onSave={async (label, changes) => {
          // The sheet closes only after the save has succeeded. The message of a GroupError is
          // shown as it is; other errors are logged and replaced by a general text.
          try {
            close(await save(label, changes));
            return undefined;
          } catch (error) {
            if (error instanceof GroupError) return error.message;
            console.error('[showGroupEditDialog]', error);
            return '保存未完成，请重试';
          }
        }}
        onCancel={() => close(null)}
      />
    ),
    { asksWhenTyped: true },
  );
}
