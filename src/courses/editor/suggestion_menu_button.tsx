/*
 * Puts a button beside a text field that opens a menu of given values and hands the chosen one to
 * onSelected. The caller supplies the values and writes the choice into its field; when the menu
 * yields null, nothing is reported and the field keeps its text.
 */
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './suggestion_menu_button.module.css';

interface SuggestionMenuButtonProps {
  readonly tooltip: string;
  /** What the menu offers. Without any there is no button. */
  readonly values: readonly string[];
  readonly onSelected: (value: string) => void;
}

/** A button at the end of a field, for what was entered there before. */
export function SuggestionMenuButton({ tooltip, values, onSelected }: SuggestionMenuButtonProps) {
  const presenter = useService(presenterKey);
  // The hook stands above this return because React needs it in each drawing, also when an empty
  // list fills up later.
  if (values.length === 0) return null;

  async function choose(button: Anchor): Promise<void> {
    const entries = values.map(value => ({ value, label: value, maxLines: 1 }));
    const value = await presenter.showAnchoredMenu([{ entries }], button, { width: 280, maxHeight: 300 });
    if (value !== null) onSelected(value);
  }

  return (
    <CvAppBarActionButton
      icon={<ExpandMoreRounded />}
      tooltip={tooltip}
      aria-haspopup="menu"
      className={styles.button ?? ''}
      iconSize={18}
      onClick={event => choose(event.currentTarget)}
    />
  );
}
