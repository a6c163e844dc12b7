/*
 * Shows a sheet of all groups with their numbers of items, where choosing a row closes it with
 * that group. The rows come from groupItems and bring their own menus, so groups can be changed
 * without leaving the sheet. Each change of the store's revision or of `counts.source` draws the
 * rows anew. Creating a group, or deleting the marked one, counts as a choice too and closes the
 * sheet.
 */
import CreateNewFolderOutlined from '@mui/icons-material/CreateNewFolderOutlined';
import NotesRounded from '@mui/icons-material/NotesRounded';
import type { Services } from '../../app_state/services.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { PanelList } from '../../ui_common/side_panel/panel_list.tsx';
import { PanelRow } from '../../ui_common/side_panel/panel_row.tsx';
import { PanelSection } from '../../ui_common/side_panel/panel_section.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { groupItems } from '../navigation/group_items.tsx';
import type { EntityGroupStore } from '../store/entity_group_store.ts';
import { showGroupEditDialog } from './show_group_edit_dialog.tsx';
import styles from './show_group_manager_sheet.module.css';

interface GroupManagerOptions {
  readonly title: string;
  /** The marked group: '' is the default group, null the row of all items. */
  readonly highlighted: string | null;
  /** How many items there are, asked again after each change of the groups and of `source`. */
  readonly counts: {
    readonly source: Listenable;
    readonly total: () => number;
    /**
     * Asked for every group row at each drawing, so it should be cheap; countsByGroup keeps a
     * tally for this. It is passed on detached from its object and must not rely on `this`. It has
     * to accept '' for the default group.
     */
    readonly ofGroup: (uuid: string) => number;
  };
  /** Whether a row of all items stands above the groups; true unless told. */
  readonly showAllRow?: boolean;
}

/** What was chosen: a group, or null for all items. */
interface ChosenGroup {
  /**
   * The object around it keeps the choice of all items, { uuid: null }, apart from the plain null
   * of a sheet that was dismissed.
   */
  readonly uuid: string | null;
}

/** Shows all groups, to choose one or to change them. Null when the user turned away. */
export async function showGroupManagerSheet(
  services: Services,
  groups: EntityGroupStore,
  options: GroupManagerOptions,
): Promise<ChosenGroup | null> {
  if (!(await loadedOrTold(services, groups, '分组加载未完成，请重试'))) return null;
  return services
    .get(presenterKey)
    .showAdaptiveFormSheet<ChosenGroup>(
      options.title,
      close => (
        <GroupManagerSheet
          services={services}
          groups={groups}
          {...options}
          onChoose={uuid => close({ uuid })}
        />
      ),
      { maxWidth: 420, isTitleHidden: true },
    );
}

interface GroupManagerSheetProps extends GroupManagerOptions {
  readonly services: Services;
  readonly groups: EntityGroupStore;
  readonly onChoose: (uuid: string | null) => void;
}

/**
 * Holds no data of its own and only turns changes into redraws. The rows are read from the store
 * during rendering, so without these listeners a rename or a new count would not appear.
 */
class GroupManagerState extends ViewState<GroupManagerSheetProps> {
  override start(): void {
    const { groups, counts } = this.props;
    this.listen(groups.revision, () => this.update());
    this.listen(counts.source, () => this.update());
  }
}

function GroupManagerSheet(props: GroupManagerSheetProps) {
  const { services, groups, title, highlighted, counts, showAllRow = true, onChoose } = props;
  useViewState(GroupManagerState, props);
  // groupItems puts the default group first. It is taken off here because it stands in the upper
  // list beside the row of all items, and so that `others` is empty when the user has made no
  // groups.
  const [defaultGroup, ...others] = groupItems({
    services,
    groups,
    counts: { get: counts.ofGroup },
    chosen: highlighted,
    onChoose,
    // The marked group is gone, so the sheet closes with the group that took over its content: if
    // '3' was marked and its content went to '2', the result is { uuid: '2' }. Deleting another
    // group leaves the sheet open.
    onDeleted: (uuid, parentUuid) => {
      if (uuid === highlighted) onChoose(parentUuid);
    },
  });

  async function createGroup(): Promise<void> {
    const uuid = await showGroupEditDialog(services, groups);
    // Null means that the dialog was dismissed, and the sheet stays open as it was.
    if (uuid !== null) onChoose(uuid);
  }

  return (
    <div className={styles.sheet}>
      <header className={styles.header}>
        <h2>{title}</h2>
        <CvAppBarActionButton
          icon={<CreateNewFolderOutlined />}
          tooltip="新建分组"
          onClick={() => createGroup()}
        />
      </header>
      <div className={styles.list}>
        <PanelList>
          {showAllRow && (
            <PanelRow
              item={{
                key: 'all',
                label: `全部${groups.kindLabel}`,
                icon: NotesRounded,
                count: counts.total(),
                selected: highlighted === null,
                onChoose: () => onChoose(null),
              }}
            />
          )}
          {defaultGroup && <PanelRow item={defaultGroup} />}
        </PanelList>
        <PanelSection>
          <PanelList>
            {others.map(item => (
              <PanelRow key={item.key} item={item} />
            ))}
          </PanelList>
          {others.length === 0 && <p className={styles.hint}>新建分组，收纳{groups.kindLabel}</p>}
        </PanelSection>
      </div>
    </div>
  );
}
