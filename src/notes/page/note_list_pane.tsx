/*
 * Puts together the list side of the notes page: header, search field, filter banner, organise bar
 * and the list itself. Everything shown is read from the page object, and each press goes back to
 * one of its methods. Whether the window has a single pane decides which buttons the header gets:
 * there the groups open in a drawer, otherwise in a sheet at the button unless they already stand
 * beside the list.
 */
import AddCircleOutlineRounded from '@mui/icons-material/AddCircleOutlineRounded';
import { useContext, useRef } from 'react';
import { showGroupFilterSheet } from '../../groups/navigation/show_group_filter_sheet.tsx';
import { ListPaneHeader } from '../../groups/page/list_pane_header.tsx';
import { TopSearchBar } from '../../groups/page/top_search_bar.tsx';
import { noteGroupsKey } from '../../groups/store/entity_group_store.ts';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { createKeys } from '../../ui_common/keyboard/create_keys.ts';
import { useRowKeys } from '../../ui_common/lists/use_row_keys.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { FilterBanner } from '../../ui_common/rows/filter_banner.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { NoteList } from '../list/note_list.tsx';
import { NoteOrganiseBar } from '../organise/note_organise_bar.tsx';
import { NoteQuickStart } from '../templates/note_quick_start.tsx';
import { NoteDisplaySwitch } from './note_display_switch.tsx';
import { showNoteDrawer } from './note_drawer.tsx';
import styles from './note_list_pane.module.css';
import { noteNavigation } from './note_navigation.tsx';
import { scopePath, scopeSummary, scopeTitle } from './note_scope.ts';
import type { NotesPageState } from './notes_page.ts';

interface NoteListPaneProps {
  readonly page: NotesPageState;
  /** Whether the groups stand beside the list. */
  readonly isNavigationVisible: boolean;
}

export function NoteListPane({ page, isNavigationVisible }: NoteListPaneProps) {
  const services = useContext(ServicesContext);
  const groups = services.get(noteGroupsKey);
  const { isSinglePane } = page.props;
  const summary = scopeSummary(page, groups);
  // Counts all notes, not those left by the filters, so a filter that matches nothing still shows
  // the list. Before loading has ended a total of 0 proves nothing, and the quick start would
  // flash up for users who do have notes.
  const hasNoNotes = page.isLoaded && page.counts.total === 0;
  // A search covers all groups, so choosing one is not offered until the keyword is empty again.
  const opensGroups = !isSinglePane && !isNavigationVisible && page.keyword === '';
  // Shared by the element and the row keys, which need the drawn pane to work on.
  const pane = useRef<HTMLDivElement>(null);
  // In a single pane, going back first ends a search that has a keyword instead of leaving the
  // page.
  useEndOnBack(isSinglePane && page.keyword !== '', () => page.cancelSearch());

  // A header action given as undefined is not available in this layout. Back exists only beside an
  // open note in the wide layout, where it closes that note.
  return (
    <div ref={pane} className={styles.pane} {...useRowKeys(pane)}>
      <ListPaneHeader
        title={scopeTitle(page, groups)}
        path={scopePath(page, groups)}
        onOpenGroups={
          opensGroups ? anchor => showGroupFilterSheet(services, noteNavigation(page), anchor) : undefined
        }
        onOpenDrawer={isSinglePane ? () => showNoteDrawer(page) : undefined}
        onBack={!isSinglePane && page.selectedNoteId !== null ? () => page.closeNote() : undefined}
        displaySwitch={<NoteDisplaySwitch page={page} />}
        onSearch={() => page.openSearch()}
        actions={
          !isSinglePane && (
            <CvAppBarActionButton
              icon={<AddCircleOutlineRounded />}
              tooltip="新建便签"
              keys={createKeys}
              density="compact"
              onClick={() => page.createNote()}
            />
          )
        }
        search={
          page.isSearchOpen && (
            <TopSearchBar
              hint="搜索便签"
              value={page.searchText}
              onChange={text => page.search(text)}
              onClose={() => page.closeSearch()}
              onCancel={() => page.cancelSearch()}
            />
          )
        }
      />
      {summary !== null && <FilterBanner text={summary} onClear={() => page.clearFilters()} />}
      <NoteOrganiseBar page={page} />
      {isSinglePane && hasNoNotes ? <NoteQuickStart page={page} /> : <NoteList page={page} />}
    </div>
  );
}
