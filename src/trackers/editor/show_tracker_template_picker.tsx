import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { RecordTemplateChoice } from './tracker_templates.ts';

/** Asks what the form of a record is to be filled with: an item of the user's, or a template. */
export async function showTrackerTemplatePicker(services: Services): Promise<RecordTemplateChoice | null> {
  const { RecordTemplatePicker } = await import('./template_picker.tsx');
  return services
    .get(presenterKey)
    .showAdaptiveFormSheet<RecordTemplateChoice>(
      '选择追踪项目',
      close => <RecordTemplatePicker close={close} />,
      { maxWidth: 560, isTitleHidden: true },
    );
}
