/*
 * Opens the navigation of the notes in a side sheet, together with buttons that create a blank
 * note or one from a template. The sheet's own close function is handed down, so that a choice
 * made inside can close it. The filters stay in the page object; the drawer only reads them and
 * calls the page's methods.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import Button from '@mui/material/Button';
import { GroupNavigationPanel } from '../../groups/navigation/group_navigation_panel.tsx';
import { QuickCreate } from '../../groups/page/quick_create.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { showPanelSheet } from '../../ui_common/side_panel/show_panel_sheet.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { noteTemplates } from '../templates/note_templates.tsx';
import { fieldsOfTemplate } from '../templates/template_text.ts';
import { noteNavigation } from './note_navigation.tsx';
import type { NotesPageState } from './notes_page.ts';

interface NoteDrawerProps {
  readonly page: NotesPageState;
  readonly onClose: () => void;
}

/** Shows on phones what a wide window has beside its list. */
export function showNoteDrawer(page: NotesPageState): void {
  const presenter = page.props.services.get(presenterKey);
  showPanelSheet(presenter, '便签', close => <NoteDrawer page={page} onClose={close} />);
}

function NoteDrawer({ page, onClose }: NoteDrawerProps) {
  // The drawer is not drawn anew with the page, so it follows the page's changes.
  useNotifier(page.changes);
  const { viewFilter, tagFilter, groupFilter } = page;
  // Makes a handler that closes the drawer first and only then changes the page. Handlers from
  // noteNavigation do it the other way round.
  const leaveFor = (change: () => unknown) => () => {
    onClose();
    change();
  };
  // A template's fields are worked out at the press, so they take the page's day of that moment.
  // Clearing is offered only with a view other than 'all' or with a tag, and selects the current
  // group once more.
  return (
    <GroupNavigationPanel navigation={noteNavigation(page, onClose)} isDrawer>
      <QuickCreate
        button={
          <Button
            size="small"
            variant="outlined"
            startIcon={<AddRounded />}
            onClick={leaveFor(() => page.createNote())}
          >
            空白便签
          </Button>
        }
        templates={noteTemplates}
        onChoose={template => leaveFor(() => page.createNote(fieldsOfTemplate(template, page.today)))()}
        onClearFilters={
          viewFilter !== 'all' || tagFilter !== null ? leaveFor(() => page.selectGroup(groupFilter)) : null
        }
      />
    </GroupNavigationPanel>
  );
}
