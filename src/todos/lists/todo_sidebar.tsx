import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import { useContext, useState } from 'react';
import type { Services } from '../../app_state/services.ts';
import { ColorPaletteRow } from '../../ui_common/colors/color_palette_row.tsx';
import { materialColorsAndBlack } from '../../ui_common/colors/palettes.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Color } from '../../ui_common/look/color.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { MenuIcon } from '../../ui_common/menus/menu_section.ts';
import { TitledTooltip } from '../../ui_common/rows/titled_tooltip.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { PanelList, SortablePanelList } from '../../ui_common/side_panel/panel_list.tsx';
import { PanelRow } from '../../ui_common/side_panel/panel_row.tsx';
import { PanelAddButton, PanelSection } from '../../ui_common/side_panel/panel_section.tsx';
import { PanelTags } from '../../ui_common/side_panel/panel_tags.tsx';
import { SidePanel } from '../../ui_common/side_panel/side_panel.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { todoFilterTitle } from '../filter/describe_todo_filter.ts';
import type { TagMatchMode } from '../filter/todo_filter.ts';
import { defaultTodoAccountId, inboxListId, type TodoList } from '../store/todo_list.ts';
import { todoTagManagerKey } from '../store/todo_tag_manager.ts';
import { showTagEditor } from '../tags/show_tag_editor.tsx';
import { deleteTodoListWithTodos } from './delete_todo_list.tsx';
import { showTodoListEditor } from './show_todo_list_editor.tsx';
import styles from './todo_sidebar.module.css';
import { quickFilterIds, type TodoSidebarInput, TodoSidebarState } from './todo_sidebar.ts';

/**
 * Looked up by each id of quickFilterIds, so a new quick filter needs an entry here too.
 */
const quickIcons = {
  today: WbSunnyOutlined,
  plan: AccessTimeRounded,
  star: StarBorderRounded,
  all: InboxOutlined,
  completed: CheckCircleOutlineRounded,
};

const matchModes: readonly { readonly value: TagMatchMode; readonly label: string }[] = [
  { value: 'any', label: '任一' },
  { value: 'all', label: '全部' },
];

/**
 * What the page hands in. Whether `onChosen` is there also decides if the panel is drawn as one in
 * a sheet.
 */
interface TodoSidebarProps {
  readonly query: string;
  /** Closes the sheet. Only given where the panel is in one. */
  readonly onChosen?: () => void;
  /** Further entries below the tags. */
  readonly actions?: readonly SidebarAction[];
}

/**
 * An entry that runs something and does not narrow the page. It has no number and is never shown
 * as selected.
 */
interface SidebarAction {
  /**
   * Also the React key of the row, so two actions must not share a label.
   */
  readonly label: string;
  readonly icon: MenuIcon;
  /**
   * What a press runs. The result is dropped, so a promise is not awaited and the action has to
   * deal with its own failures.
   */
  readonly value: () => unknown;
}

/** Lets the user choose which todos the page shows: of which time, in which list, with which tags. */
export function TodoSidebar({ query, onChosen, actions = [] }: TodoSidebarProps) {
  const services = useContext(ServicesContext);
  const input: TodoSidebarInput = { services, query, onChosen };
  const sidebar = useViewState(TodoSidebarState, input);
  const { filter, counts, lists, isMultiple } = sidebar;
  return (
    <SidePanel label="待办筛选" title="待办" isInSheet={onChosen !== undefined}>
      <PanelList>
        {quickFilterIds.map(id => (
          <PanelRow
            key={id}
            item={{
              key: id,
              label: todoFilterTitle({ quickFilterId: id }),
              icon: quickIcons[id],
              count: counts.quick.get(id) ?? 0,
              selected: filter.quickFilterId === id,
              // Changes the filter first and then calls `onChosen`, which closes a sheet. Only a
              // tag chosen while several are allowed leaves the sheet open.
              onChoose: () => sidebar.choose('quick', id),
            }}
          />
        ))}
      </PanelList>
      <PanelSection
        title="清单"
        actions={
          <PanelAddButton
            label="新建清单"
            onClick={() => void sidebar.openNewList(showTodoListEditor(services, defaultTodoAccountId))}
          />
        }
      >
        <SortablePanelList
          items={lists.map(list => ({
            key: list.id,
            label: list.name,
            color: list.color,
            count: counts.lists.get(list.id) ?? 0,
            selected: filter.listId === list.id,
            // The same id is compared with `filter.listId` for `selected`, so the marked row
            // follows the filter, also when it is changed elsewhere.
            onChoose: () => sidebar.choose('list', list.id),
            // The menu is anchored at `place`. Nothing here waits for it, as it stays open until
            // the user chooses or leaves it.
            onMore: place => void openListMenu(services, sidebar, list, place),
          }))}
          onReorder={(from, gap) => sidebar.moveList(from, gap)}
        />
      </PanelSection>
      <PanelTags
        tags={sidebar.tags}
        onPress={({ key }) => sidebar.choose('tag', key)}
        onEdit={({ key }) => void showTagEditor(services, services.get(todoTagManagerKey).findTag(key))}
        multiple={{ isOn: isMultiple, toggle: () => sidebar.toggleMultiple() }}
        add={{ label: '新建标签', run: () => void showTagEditor(services, null) }}
      >
        {isMultiple && (
          <TitledTooltip message="任一：包含所选任一标签；全部：同时包含所有所选标签。其他筛选条件仍需同时满足。">
            <div className={styles.rule}>
              <span>规则:</span>
              <SegmentedButtonGroup
                label="规则"
                value={filter.matchMode}
                options={matchModes}
                onChange={mode => sidebar.setMatchMode(mode)}
                height={26}
                fontSize={12}
              />
            </div>
          </TitledTooltip>
        )}
      </PanelTags>
      {actions.length > 0 && (
        <PanelSection>
          <PanelList>
            {actions.map(({ label, icon, value: run }) => {
              // Made for each action, since a press here does not go through `sidebar.choose` and
              // so has to close the sheet itself.
              const onChoose = () => {
                // The sheet is told to close before the action starts, so a dialog that the action
                // opens does not have to wait for it. Outside a sheet there is nothing to call.
                onChosen?.();
                void run();
              };
              return (
                <PanelRow
                  key={label}
                  item={{ key: label, label, icon, count: 0, selected: false, onChoose }}
                />
              );
            })}
          </PanelList>
        </PanelSection>
      )}
    </SidePanel>
  );
}

/**
 * Shows the menu of one list and then does what was chosen. The editor and the deletion wait until
 * the menu has given its answer, while a colour is stored as soon as it is pressed. A menu that is
 * left without a choice matches neither value, and nothing more happens.
 */
async function openListMenu(
  services: Services,
  sidebar: TodoSidebarState,
  list: TodoList,
  place: Anchor,
): Promise<void> {
  const edit = { value: 'edit', label: '编辑', icon: EditOutlined };
  const remove = { value: 'delete', label: '删除', icon: DeleteOutlineRounded, destructive: true };
  // A component for the menu to draw, not a finished element, so that ListColors can hold state.
  // `list` is the one from when the menu was opened; setColor puts the colour on the stored list
  // that it is given.
  const colors = () => <ListColors list={list} onChange={color => sidebar.setColor(list, color)} />;
  const entries = list.id === inboxListId ? [edit] : [edit, remove];
  // The second section has no entries, only the colours as its footer. They are therefore never
  // the answer in `chosen`.
  const chosen = await services
    .get(presenterKey)
    .showAnchoredMenu([{ entries }, { entries: [], footer: colors }], place, {
      width: 220,
      alignStart: true,
    });
  if (chosen === 'edit') await showTodoListEditor(services, list.accountId, list);
  if (chosen === 'delete') await deleteTodoListWithTodos(services, list);
}

/**
 * The colours take a plain callback and know nothing of the services, so storing stays with
 * openListMenu.
 */
interface ListColorsProps {
  readonly list: TodoList;
  readonly onChange: (color: Color) => void;
}

/** The colours of a list in its menu. An open menu is not drawn again with the page, so they remember the choice. */
function ListColors({ list, onChange }: ListColorsProps) {
  // The list gives only the first value. Later changes of `list.color` do not reach this state.
  const [color, setColor] = useState(list.color);
  return (
    <ColorPaletteRow
      colors={materialColorsAndBlack}
      value={color}
      onChange={chosen => {
        // Marks the colour at once, without waiting until it is stored.
        setColor(chosen);
        onChange(chosen);
      }}
    />
  );
}
