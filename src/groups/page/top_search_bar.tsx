import Button from '@mui/material/Button';
import type { KeyboardEvent } from 'react';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { SearchField } from '../../ui_common/pickers/search_field.tsx';
import styles from './top_search_bar.module.css';

interface TopSearchBarProps {
  /** Such as 搜索便签. */
  readonly hint: string;
  readonly value: string;
  readonly onChange: (text: string) => void;
  /** Closes the bar; what was found stays. */
  readonly onClose: () => void;
  readonly onCancel: () => void;
}

/** Takes the place of a page's header while the user types what to search for. */
export function TopSearchBar({ hint, value, onChange, onClose, onCancel }: TopSearchBarProps) {
  useEndOnBack(true, onCancel);

  function pressed(event: KeyboardEvent): void {
    if (event.key === 'Escape' && !event.nativeEvent.isComposing) onCancel();
    else if (isEnter(event)) {
      // The key would also press what gets the focus next.
      event.preventDefault();
      onClose();
    }
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only notices that the focus has gone elsewhere.
    <div
      className={styles.bar}
      onBlur={({ currentTarget, relatedTarget }) => {
        // The bar stays open while another window has the focus.
        if (document.hasFocus() && !currentTarget.contains(relatedTarget)) onClose();
      }}
    >
      <SearchField
        hint={hint}
        value={value}
        autoFocus
        onChange={onChange}
        inputProps={{ onKeyDown: pressed }}
      />
      <Button onClick={onCancel}>取消</Button>
    </div>
  );
}
