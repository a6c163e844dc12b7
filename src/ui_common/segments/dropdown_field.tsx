import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import type { MouseEventHandler } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import type { MenuSection } from '../menus/menu_section.ts';
import { useService } from '../state/services_context.tsx';
import { DottedText } from '../text_measure/dotted_text.tsx';
import styles from './dropdown_field.module.css';
import type { SegmentIcon } from './segment.tsx';

interface DropdownFieldProps<T> {
  /** What is chosen. */
  readonly label: string;
  /** What is read out instead, where the label alone does not say what it is about. */
  readonly semanticLabel?: string;
  readonly choices?: readonly MenuSection<T>[];
  readonly onChange?: (value: T) => void;
  readonly menuWidth?: number;
  /** Opens something other than the choices, usually at `event.currentTarget`. */
  readonly onClick?: MouseEventHandler<HTMLElement>;
  /** The look of the field: outlined in forms, plain in toolbars, filled as a button. */
  readonly look?: 'outlined' | 'compact' | 'tonal';
  readonly height?: number;
  readonly fontSize?: number;
  readonly minWidth?: number;
  readonly maxWidth?: number;
  readonly dotColor?: string;
  readonly icon?: SegmentIcon;
  readonly iconColor?: string;
  readonly disabled?: boolean;
  /** How many lines the label may take. A longer one is cut. */
  readonly maxLines?: number;
}

/** A field that shows a choice, and opens a menu with the others. */
export function DropdownField<T>(props: DropdownFieldProps<T>) {
  const { label, semanticLabel, choices = [], onChange, menuWidth, onClick } = props;
  const { look = 'outlined', height = 32, fontSize = 13 } = props;
  const { dotColor, icon: Icon, iconColor, minWidth, maxWidth } = props;
  const presenter = useService(presenterKey);

  async function choose(field: HTMLElement) {
    const count = choices.flatMap(section => section.entries).length;
    if (count === 0) return;
    // The menu opens above the field where it would be cut off below.
    const leastHeight = Math.min(count * 38, 240);
    const options = { alignStart: true, width: menuWidth, maxHeight: 300, leastHeight };
    const chosen = await presenter.showAnchoredMenu(choices, field, options);
    if (chosen !== null && field.isConnected) onChange?.(chosen);
  }

  return (
    <button
      type="button"
      disabled={props.disabled}
      className={`${styles.field} ${styles[look]}`}
      style={{
        minWidth,
        // A larger text needs more room.
        maxWidth: maxWidth && `min(${maxWidth / 16}rem, 100%)`,
        minHeight: height,
        fontSize: `${fontSize / 16}rem`,
      }}
      aria-label={semanticLabel}
      aria-haspopup={onClick ? undefined : 'menu'}
      onClick={onClick ?? (event => choose(event.currentTarget))}
    >
      {dotColor && <span className={styles.dot} style={{ background: dotColor }} />}
      {Icon && (
        <span className={styles.icon} style={{ color: iconColor }}>
          <Icon />
        </span>
      )}
      <span className={styles.label} style={{ WebkitLineClamp: props.maxLines }}>
        <DottedText text={label} />
      </span>
      {look !== 'tonal' && <ExpandMoreRounded className={styles.chevron} />}
    </button>
  );
}
