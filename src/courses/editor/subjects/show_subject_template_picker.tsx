import type { Services } from '../../../app_state/services.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { SubjectTemplatePicker } from './subject_template_picker.tsx';

/** Lets the user choose the name of a subject. Null when they type one. */
export function showSubjectTemplatePicker(services: Services, name: string): Promise<string | null> {
  return services
    .get(presenterKey)
    .showAdaptiveFormSheet<string>('选择课程模板', close => <SubjectTemplatePicker {...{ name, close }} />, {
      maxWidth: 680,
    });
}
