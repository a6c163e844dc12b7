import type { ElementType } from 'react';
import { cssColor } from '../look/color.ts';
import { RowButton } from '../rows/row_button.tsx';
import styles from './action_sheet.module.css';
import type { MenuEntry } from './menu_section.ts';

interface ActionSheetProps<T> {
  readonly entries: readonly MenuEntry<T>[];
  readonly onChoose: (value: T) => void;
}

/** The entries of a menu, as large as a thumb at the lower edge of a phone wants them. */
export function ActionSheet<T>({ entries, onChoose }: ActionSheetProps<T>) {
  return (
    <ul className={styles.entries}>
      {entries.map(({ label, icon, iconColor, destructive, value }) => {
        const Icon = icon as ElementType;
        return (
          <li key={label} className={destructive ? styles.destructive : ''}>
            <Icon style={{ color: iconColor && cssColor(iconColor) }} />
            <RowButton onClick={() => onChoose(value)}>{label}</RowButton>
          </li>
        );
      })}
    </ul>
  );
}
