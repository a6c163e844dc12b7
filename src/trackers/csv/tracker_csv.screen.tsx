/*
 * Registers the import introduction and the export dialog as two views of a gallery screen, each
 * opened through OpenedSample.
 */
import { useContext } from 'react';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { showImportIntroduction } from './import_introduction.tsx';
import { showRecordExportDialog } from './record_export_dialog.tsx';

/**
 * A component of its own, because useContext may only be called while a component renders.
 */
function Export() {
  const services = useContext(ServicesContext);
  return <OpenedSample open={() => showRecordExportDialog(services, '深度工作')} />;
}

export const screen: RegisteredScreen = {
  title: '追踪 CSV',
  views: {
    导入: () => <OpenedSample open={showImportIntroduction} />,
    导出: () => <Export />,
  },
};
