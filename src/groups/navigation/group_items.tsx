import InboxOutlined from '@mui/icons-material/InboxOutlined';
import type { Services } from '../../app_state/services.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';
import type { GroupNavigationItem } from './group_navigation.ts';

interface GroupItemOptions {
  readonly services: Services;
  readonly groups: EntityGroupStore;
  /** Numbers of items by the uuid of their group, '' for the default group. */
  readonly counts: { get(uuid: string): number | undefined };
  readonly chosen: string | null;
  readonly onChoose: (uuid: string) => void;
  /** Called with a deleted group, and the one to which its content belongs now. */
  readonly onDeleted?: ((uuid: string, parentUuid: string) => void) | undefined;
}

/** The default group and all others as items of a navigation, each with its menu. */
export function groupItems(options: GroupItemOptions): readonly GroupNavigationItem[] {
  const { services, groups, counts, chosen, onChoose, onDeleted } = options;
  const itemOf = (uuid: string, label: string) => ({
    key: `group:${uuid}`,
    label,
    color: groups.groupColor(uuid),
    count: counts.get(uuid) ?? 0,
    selected: uuid === chosen,
    tooltip: groups.groupDisplayPath(uuid),
    onChoose: () => onChoose(uuid),
  });
  return [
    {
      ...itemOf('', groups.defaultGroupName),
      icon: InboxOutlined,
      async onMore(place) {
        const { defaultGroupMenuAt } = await import('../manage/group_menu.tsx');
        await defaultGroupMenuAt(services, groups, place);
      },
    },
    ...groups.groupsInTreeOrder.map(
      (group): GroupNavigationItem => ({
        ...itemOf(group.uuid, group.name),
        indent: groups.groupDepth(group.uuid) - 1,
        async onMore(place) {
          const { groupMenuAt } = await import('../manage/group_menu.tsx');
          await groupMenuAt(services, groups, group, place, {
            onDeleted: parentUuid => onDeleted?.(group.uuid, parentUuid),
          });
        },
      }),
    ),
  ];
}
