/*
 * Offers the choice between list and grid, and for the list a menu with two kinds of rows. The
 * current values are read from the app settings, while changes go through the page.
 */
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import ViewAgendaOutlined from '@mui/icons-material/ViewAgendaOutlined';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ViewModeSwitch } from '../../ui_common/segments/view_mode_switch.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { NotesPageState } from './notes_page.ts';

/** Switches between list and grid, and between rows with and without the beginning of the text. */
export function NoteDisplaySwitch({ page }: { readonly page: NotesPageState }) {
  const presenter = useService(presenterKey);
  const { noteDisplayMode, noteListTitleOnly } = useService(appSettingsKey);

  async function showListDisplayOptions(anchor: Anchor): Promise<void> {
    // The values answer whether rows show titles only, hence false for the entry with summaries.
    const entries = [
      { value: false, label: '显示摘要', icon: ViewAgendaOutlined, selected: !noteListTitleOnly },
      { value: true, label: '紧凑列表', icon: FormatListBulletedRounded, selected: noteListTitleOnly },
    ];
    // Null means that the menu was closed without a choice. The check must be against null, since
    // false is a real answer: it brings the summaries back.
    const chosen = await presenter.showAnchoredMenu([{ entries }], anchor);
    if (chosen !== null) page.setNoteListTitleOnly(chosen);
  }

  // Any mode but 'grid' is shown as the list.
  return (
    <ViewModeSwitch
      mode={noteDisplayMode === 'grid' ? 'grid' : 'list'}
      compact={!page.props.isSinglePane}
      onChange={mode => page.setNoteDisplayMode(mode)}
      onListOptions={showListDisplayOptions}
    />
  );
}
