/*
 * Shows a button whose menu offers the import and the export of birthdays. Each entry carries the
 * function to run as its value, so what the menu returns can be called at once with the services.
 * A new entry needs no further code as long as its value takes the services, too.
 */
import FileDownloadOutlined from '@mui/icons-material/FileDownloadOutlined';
import FileUploadOutlined from '@mui/icons-material/FileUploadOutlined';
import MoreVertRounded from '@mui/icons-material/MoreVertRounded';
import { useContext } from 'react';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { exportBirthdays, importBirthdays } from './birthday_files.tsx';

const entries = [
  { label: '导入生日', icon: FileUploadOutlined, value: importBirthdays },
  { label: '导出生日', icon: FileDownloadOutlined, value: exportBirthdays },
];

/** The button for the import and the export of birthdays. */
export function BirthdayImportExportMenu() {
  const services = useContext(ServicesContext);

  async function openMenu(button: HTMLElement): Promise<void> {
    const run = await services.get(presenterKey).showAnchoredMenu([{ entries }], button, { width: 160 });
    // A menu that gives back no value runs nothing.
    await run?.(services);
  }

  return (
    <CvAppBarActionButton
      icon={<MoreVertRounded />}
      tooltip="生日导入导出"
      aria-haspopup="menu"
      density="compact"
      onClick={event => openMenu(event.currentTarget)}
    />
  );
}
