/*
 * Shows the lists of special days under sliding tabs and, where there is room, the open day beside
 * them. SpecialDaysPageState holds the lists, the chosen tab, the list width and the open id of
 * each kind. A tap on a card sets that id when the page is split, and otherwise opens the day as a
 * page. After creating, the state compares the lists to find the new day and opens it.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import { useContext } from 'react';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import texts from '../../../ui_common/cards/spoken.module.css';
import { useCompactScreen } from '../../../ui_common/look/use_screen.tsx';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { TabHeader } from '../../../ui_common/pages/tab_header.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SlidingSegmentedTabs } from '../../../ui_common/segments/sliding_segmented_tabs.tsx';
import { TabPages } from '../../../ui_common/segments/tab_pages.tsx';
import { ListWidthSplit } from '../../../ui_common/split/list_width_split.tsx';
import { useBox } from '../../../ui_common/split/use_box.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { BirthdayImportExportMenu } from '../../files/birthday_import_export_menu.tsx';
import { showSpecialDayEditor } from '../../form/show_special_day_editor.tsx';
import { type SpecialDayKind, specialDayKindLabel } from '../../form/special_day_kind.ts';
import { specialDayKindIcon } from '../../form/special_day_kind_icon.tsx';
import { SpecialDayPane } from '../detail/special_day_pane.tsx';
import { specialDayPageKey } from '../special_days_pages.ts';
import { SpecialDayList } from './special_day_list.tsx';
import styles from './special_days_page.module.css';
import { listedKinds, SpecialDaysPageState } from './special_days_page.ts';

/** Width of a page with room for a day beside the list. On a narrower one the day opens as a page. */
const leastWidthForBoth = 960;

/**
 * Keeps the order of listedKinds, as do the pages below. The state turns the tab index back into a
 * kind through that same array, so all three have to agree.
 */
const tabs = listedKinds.map(kind => ({
  label: specialDayKindLabel(kind),
  icon: specialDayKindIcon(kind),
}));

interface SpecialDaysPageProps {
  /** The kind whose list is shown first. */
  readonly kind: SpecialDayKind;
  /**
   * Chooses the header: TabHeader inside a tab, PageHeader on a page that was opened.
   */
  readonly isTab?: boolean;
}

/** 生日, 纪念日 and 倒数日: a list of each, beside the day that is open. */
export function SpecialDaysPage({ kind, isTab = false }: SpecialDaysPageProps) {
  const services = useContext(ServicesContext);
  const pages = services.get(pageOpenerKey);
  const page = useViewState(SpecialDaysPageState, { services, kind });
  // The openId belongs to the kind that is shown. It is also the key of the pane, so another day
  // gets a fresh pane and state instead of the old one with a changed id.
  const { lists, openId } = page;
  const [box, measure] = useBox();
  // The hook stands first because && may skip its right side, and a hook has to run on each
  // render. On a screen that is not compact, a width of 959 gives one column and 960 gives two.
  const isSplit = !useCompactScreen() && box.width >= leastWidthForBoth;

  async function create(anchor: Anchor) {
    // Both are read before the editor opens, since the tab may change and a reload replaces the
    // lists while it is open. The old lists are what openAdded needs to tell which day is new.
    const { kind: newKind, lists: before } = page;
    if (await showSpecialDayEditor(services, { kind: newKind, anchor })) page.openAdded(newKind, before);
  }

  // Taken from the state, not from the kind prop, which only sets the first tab and does not
  // follow later switches.
  const label = specialDayKindLabel(page.kind);
  const Header = isTab ? TabHeader : PageHeader;
  // In a split page an empty list draws nothing in its own column. With no day to open, openId is
  // null, and the detail side then says that the list is empty and offers to create a day.
  return (
    <div ref={measure} className={styles.page}>
      <ListWidthSplit
        listWidth={page.listWidth}
        onListWidthChange={width => page.setListWidth(width)}
        isDetailCollapsed={!isSplit}
        list={
          <div className={styles.lists}>
            <h1 className={texts.heard}>{label}</h1>
            <Header title={<SlidingSegmentedTabs label="特殊日" controller={page.tabs} tabs={tabs} />}>
              {/* It keeps its room, so that the tabs stay where they are. */}
              <span className={page.kind === 'birthday' ? '' : styles.hidden}>
                <BirthdayImportExportMenu />
              </span>
              <CvAppBarActionButton
                icon={<AddRounded />}
                tooltip="新建"
                density="compact"
                onClick={event => create(event.currentTarget)}
              />
            </Header>
            {lists && (
              <TabPages
                controller={page.tabs}
                pages={listedKinds.map(listed => ({
                  label: specialDayKindLabel(listed),
                  // An empty list is said to be so beside it, where there is room.
                  content: (!isSplit || lists[listed].length > 0) && (
                    <SpecialDayList
                      kind={listed}
                      days={lists[listed]}
                      openId={isSplit ? openId : null}
                      onOpen={id => (isSplit ? page.open(id) : pages.open(specialDayPageKey, id))}
                      onCreate={create}
                    />
                  ),
                }))}
              />
            )}
          </div>
        }
        detail={
          openId ? (
            <SpecialDayPane key={openId} id={openId} onClose={() => page.closeOpen()} />
          ) : (
            lists && (
              <EmptyState
                icon={specialDayKindIcon(page.kind)}
                text={lists[page.kind].length > 0 ? `选择一个${label}查看详情` : `暂无${label}`}
                action={{ label: `新建${label}`, run: create }}
              />
            )
          )
        }
      />
    </div>
  );
}
