/*
 * Builds the overflow menu of the timetable and runs what the user picks from it. Each entry
 * carries a function of the page as its value, so the presenter merely hands back the chosen
 * function and the menu calls it. The sections are put together at each press from the props, the
 * abilities and the state of the page at that moment.
 */
import AddCircleOutlineRounded from '@mui/icons-material/AddCircleOutlineRounded';
import DocumentScannerOutlined from '@mui/icons-material/DocumentScannerOutlined';
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import SettingsOutlined from '@mui/icons-material/SettingsOutlined';
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import TuneRounded from '@mui/icons-material/TuneRounded';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { MenuEntry, MenuSection } from '../../ui_common/menus/menu_section.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { courseViewOptions } from '../lessons/course_view_switch.tsx';
import { recognizeTimetable } from './recognition_button.tsx';
import { showDisplaySettings } from './show_display_settings.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';

/**
 * The result is `unknown` because some actions return a promise and others nothing; the menu does
 * not wait for either.
 */
type Run = (page: CourseTimetablePage) => unknown;

/**
 * Kept apart from the other entries because it is offered under a condition.
 */
const recognitionEntry: MenuEntry<Run> = {
  ...{ label: '识别课表', icon: DocumentScannerOutlined },
  value: recognizeTimetable,
};

const fileEntries: readonly MenuEntry<Run>[] = [
  { label: '导入文件', icon: FileDownloadOutlined, value: page => page.importFile() },
  { label: '导出课表', icon: ShareOutlined, value: page => page.openExport() },
];

const addEntry: MenuEntry<Run> = {
  ...{ label: '添加课程', icon: AddCircleOutlineRounded },
  // Called without a day, so the new course falls on the weekday of the selected date. If there is
  // no term yet, the page opens the form of a term instead.
  value: page => page.addCourseOn(),
};

const settings: MenuSection<Run> = {
  entries: [
    { label: '显示设置', icon: TuneRounded, value: page => showDisplaySettings(page.props.services) },
    {
      label: '设置',
      icon: SettingsOutlined,
      value: page => page.props.services.get(pageOpenerKey).open(settingsPageKey),
    },
  ],
};

interface TimetableMenuProps {
  readonly page: CourseTimetablePage;
  /** Whether the menu offers the views, where the toolbar has no switch for them. */
  readonly hasViews?: boolean;
  /** Whether the menu is only for files, where the toolbar has buttons for all else. */
  readonly hasOnlyFiles?: boolean;
  /** Whether the menu offers 识别课表, where the toolbar has no room for its button. */
  readonly hasRecognition?: boolean;
  readonly label?: '更多操作' | '更多';
}

/** What can be done with the whole timetable, where there is no room for buttons. */
export function TimetableMenu(props: TimetableMenuProps) {
  // With no flags set, the menu has two sections: adding a course together with the file entries,
  // and the settings.
  const { page, hasViews = false, hasOnlyFiles = false, hasRecognition = false, label = '更多操作' } = props;
  const { services } = page.props;
  // Undefined while the abilities are not there, which hides recognition just as false does.
  const canSee = useAssistantAbilities()?.pictures;

  async function openMenu(button: HTMLElement): Promise<void> {
    // Both must hold: the assistant can read pictures, and the caller wants the entry here.
    const recognition = canSee && hasRecognition ? [recognitionEntry] : [];
    // `hasOnlyFiles` wins over `hasRecognition`: the short menu leaves out recognition, adding and
    // settings alike.
    const actions = hasOnlyFiles
      ? [{ entries: fileEntries }]
      : [{ entries: [...recognition, addEntry, ...fileEntries] }, settings];
    // The views come first and are independent of `hasOnlyFiles`, so a menu can hold just views
    // and files.
    const sections = hasViews ? [viewSection(page), ...actions] : actions;
    const run = await services.get(presenterKey).showAnchoredMenu(sections, button, { width: 180 });
    // Nothing runs when the menu is closed without a choice.
    run?.(page);
  }

  return (
    <CvAppBarActionButton
      icon={<MoreVertRounded />}
      tooltip={label}
      aria-haspopup="menu"
      density="compact"
      onClick={event => openMenu(event.currentTarget)}
    />
  );
}

/**
 * Turns the view options into entries that fit the same menu. The option's own `value`, a mode, is
 * replaced by a function that sets it, and the mode equal to the page's current one is marked as
 * selected.
 */
function viewSection(page: CourseTimetablePage): MenuSection<Run> {
  return {
    entries: courseViewOptions.map(({ value: mode, ...option }) => ({
      ...option,
      selected: mode === page.viewMode,
      // Needs no argument, as it already holds the page for which the section was built.
      value: () => page.setViewMode(mode),
    })),
  };
}
