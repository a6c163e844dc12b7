/*
 * Lets the user choose group and tag for the item of a record form. Both wait for the answer of a
 * picker and write it into the item through the form's `choose`; nothing is stored here. A
 * dismissed picker leaves the form as it was.
 */
import type { Services } from '../../app_state/services.ts';
import { pickGroup } from '../../groups/manage/pick_group.tsx';
import { recordGroupsKey } from '../../groups/store/entity_group_store.ts';
import { isValidEntityName } from '../../groups/store/group_entity.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { showTagPicker } from '../../ui_common/tags/show_tag_picker.tsx';
import { recordManagerKey } from '../data/record_manager.ts';
import { tagColorFor } from '../look/tag_color.ts';
import type { TrackerRecordFormState } from './tracker_record_form.ts';

export async function pickTrackerGroup(
  services: Services,
  form: TrackerRecordFormState,
  anchor: Anchor,
): Promise<void> {
  const uuid = await pickGroup(services, services.get(recordGroupsKey), form.item.groupUuid, anchor);
  // Null means that nothing was chosen. An empty uuid is an answer and goes on to the form.
  if (uuid === null) return;
  form.choose(item => {
    item.groupUuid = uuid;
  });
}

/** A new tag is stored with the record. */
export async function pickTrackerTag(services: Services, form: TrackerRecordFormState): Promise<void> {
  const { tag } = form.item;
  const known = services.get(recordManagerKey).allTagNames;
  // A tag chosen earlier in this form may not be stored yet, so it is put in front to stay
  // selectable. With 健康 and 学习 known and 旅行 waiting, the list is 旅行, 健康, 学习.
  const names = tag === '' || known.includes(tag) ? known : [tag, ...known];
  const chosen = await showTagPicker(services.get(presenterKey), {
    title: '设置标签',
    tags: () => names.map(name => ({ key: name, label: name, color: tagColorFor(name) })),
    value: tag === '' ? [] : [tag],
    useTagColors: true,
    // Creates nothing yet: a valid name is handed back as the key of the new tag, and null after
    // the warning refuses it.
    async onCreate(name) {
      if (isValidEntityName(name)) return name;
      services.get(toastCenterKey).showWarningToast('请输入 1–80 个有效字符作为标签名称');
      return null;
    },
  });
  // An empty list is an answer too: it sets the empty tag, which takes the tag off. No list at all
  // changes nothing.
  if (chosen) form.choose(item => item.setTag(chosen[0] ?? ''));
}
