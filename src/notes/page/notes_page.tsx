import { useContext, useMemo } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { GroupedListPage } from '../../groups/page/grouped_list_page.tsx';
import { useSinglePane } from '../../groups/page/use_single_pane.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { NoteQuickStart } from '../templates/note_quick_start.tsx';
import { NoteListPane } from './note_list_pane.tsx';
import { noteNavigation } from './note_navigation.tsx';
import { NotesPageState } from './notes_page.ts';

/** Fetched by itself, since the editor comes with it, which is as large as all the rest. */
const fetchOpenNotePane = async () => (await import('./open_note_pane.tsx')).OpenNotePane;

/** All notes: their groups, the list of one of them, and the note that is open. */
export function NotesPage() {
  const services = useContext(ServicesContext);
  const settings = services.get(appSettingsKey);
  const page = useViewState(NotesPageState, { services, isSinglePane: useSinglePane() });
  const { isSinglePane } = page.props;
  const OpenNotePane = useFetched(fetchOpenNotePane, true);
  const { selectedNoteId, editorExpanded, counts, isLoaded } = page;
  const isSearching = page.keyword !== '';

  // Neither is to be drawn again with each key of a search.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the counts are others whenever notes or filter are.
  const navigation = useMemo(() => noteNavigation(page), [page, counts, isSearching]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: all that these show of the page.
  const detail = useMemo(() => {
    if (selectedNoteId !== null) return OpenNotePane && <OpenNotePane page={page} noteId={selectedNoteId} />;
    return !isSinglePane && isLoaded && <NoteQuickStart page={page} />;
  }, [page, OpenNotePane, selectedNoteId, isSinglePane, editorExpanded, isLoaded, counts]);

  return (
    <GroupedListPage
      navigation={navigation}
      widthKey="note_navigation_width"
      listWidth={settings.noteBrowserListWidth}
      onListWidthChange={width => page.resizeList(width)}
      isSinglePane={isSinglePane}
      isItemOpen={selectedNoteId !== null}
      isItemExpanded={editorExpanded}
      list={isNavigationVisible => <NoteListPane page={page} isNavigationVisible={isNavigationVisible} />}
      detail={detail}
    />
  );
}
