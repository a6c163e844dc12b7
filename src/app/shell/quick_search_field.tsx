import type { KeyboardEvent } from 'react';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import type { SearchedPage } from '../../ui_common/pages/searched_page.ts';
import { SearchField } from '../../ui_common/pickers/search_field.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './quick_search_field.module.css';

interface QuickSearchFieldProps {
  readonly page: SearchedPage;
  /** The hint in the field: 搜索待办. */
  readonly hint: string;
  readonly onClose: () => void;
}

/** A field that narrows the page behind it while the user types. The text belongs to the page, and stays there. */
export function QuickSearchField({ page, hint, onClose }: QuickSearchFieldProps) {
  const text = useNotifier(page.changes, () => page.searchText);

  function pressed(event: KeyboardEvent): void {
    if (!isEnter(event)) return;
    // Enter would also press the button, which has the focus next.
    event.preventDefault();
    onClose();
  }

  return (
    <div className={styles.field}>
      <SearchField
        hint={hint}
        value={text}
        autoFocus
        onChange={typed => page.search(typed)}
        inputProps={{ onKeyDown: pressed }}
      />
    </div>
  );
}
