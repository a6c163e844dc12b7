import type { Presenter } from '../dialogs/presenter.ts';
import { TagPicker, type TagPickerProps } from './tag_picker.tsx';

/**
 * Asks for tags and gives the keys of those that are chosen then, none of them included. Null when the user turns away,
 * and after tags were only managed.
 */
export function showTagPicker(
  presenter: Presenter,
  options: Omit<TagPickerProps, 'close'>,
): Promise<readonly string[] | null> {
  return presenter.showAdaptiveFormSheet<readonly string[]>(
    options.title,
    close => <TagPicker {...options} close={close} />,
    { maxWidth: 420, isTitleHidden: true },
  );
}
