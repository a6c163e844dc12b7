import { type CSSProperties, type ElementType, type ReactNode, useId } from 'react';
import { shortened } from '../../base/text/shortened.ts';
import { ColorSwatchDot } from '../colors/color_swatch_dot.tsx';
import { cssColor } from '../look/color.ts';
import { anchorAt } from '../menus/menu_place.ts';
import { PanelCheckbox, type PanelCheckboxProps } from './panel_checkbox.tsx';
import type { PanelItem } from './panel_item.ts';
import { PanelMoreButton } from './panel_more_button.tsx';
import styles from './panel_row.module.css';

interface PanelRowProps {
  readonly item: PanelItem;
  /** Whether the row stands in a `SortablePanelList`. */
  readonly isSortable?: boolean;
}

/** A view, list or group of a side panel. */
export function PanelRow({ item, isSortable = false }: PanelRowProps) {
  const { label, color, count, selected, tooltip, onChoose } = item;
  return (
    <RowFrame item={item} isStop>
      <button
        type="button"
        className={styles.entry}
        aria-current={selected}
        aria-keyshortcuts={isSortable ? 'Alt+Enter' : undefined}
        aria-label={count > 0 ? `${label} ${count}` : label}
        aria-description={tooltip === label ? undefined : tooltip}
        onClick={onChoose}
      >
        <Mark item={item} />
        <Name item={item} />
        {count > 0 && <span className={styles.count}>{color === undefined ? count : `(${count})`}</span>}
      </button>
    </RowFrame>
  );
}

interface PanelCheckboxRowProps extends Pick<PanelCheckboxProps, 'onChange'> {
  readonly item: Pick<PanelItem, 'key' | 'label' | 'color' | 'isBusy' | 'onMore'>;
  readonly value: boolean;
  /** A sign before the name. */
  readonly sign?: ReactNode;
  readonly isFaint?: boolean;
}

/** A row with a checkbox, for what is shown beside others instead of being chosen. */
export function PanelCheckboxRow({ item, sign, isFaint = false, ...checkbox }: PanelCheckboxRowProps) {
  const id = useId();
  return (
    <RowFrame item={item}>
      <label htmlFor={id} className={isFaint ? `${styles.entry} ${styles.faint}` : styles.entry}>
        <PanelCheckbox id={id} color={item.color} {...checkbox} />
        {sign}
        <Name item={item} />
      </label>
    </RowFrame>
  );
}

/** Longer names are cut: nobody ever sees more of a pasted name. */
const longestName = 200;

interface NameProps {
  readonly item: Pick<PanelItem, 'label' | 'color' | 'tooltip'>;
}

/** The name of a row. It has the hint, which would be read out a second time if it were that of the whole row. */
function Name({ item: { label, color, tooltip = label } }: NameProps) {
  return (
    <span className={color === undefined ? styles.view : styles.name} title={shortened(tooltip, longestName)}>
      {shortened(label, longestName)}
    </span>
  );
}

interface RowFrameProps {
  readonly item: Pick<PanelItem, 'key' | 'label' | 'indent' | 'isBusy' | 'onMore'>;
  /** Whether arrow keys lead to the row from those beside it. */
  readonly isStop?: boolean;
  readonly children: ReactNode;
}

function RowFrame({ item, isStop = false, children }: RowFrameProps) {
  const { key, label, indent = 0, isBusy, onMore } = item;
  return (
    <li
      className={styles.row}
      style={{ '--indent': Math.min(Math.max(indent, 0), 4) } as CSSProperties}
      data-key={key}
      data-row={isStop ? key : undefined}
      onContextMenu={event => {
        if (!onMore) return;
        event.preventDefault();
        onMore(anchorAt({ left: event.clientX, top: event.clientY }));
      }}
    >
      {children}
      {onMore && (
        <PanelMoreButton
          label={shortened(label, longestName)}
          isBusy={isBusy}
          className={styles.more}
          onOpen={onMore}
        />
      )}
    </li>
  );
}

function Mark({ item: { icon, color } }: Pick<PanelRowProps, 'item'>) {
  const Icon = icon as ElementType | undefined;
  if (!Icon) return color !== undefined && <ColorSwatchDot color={color} />;
  return color === undefined ? (
    <Icon className={styles.icon} />
  ) : (
    <Icon className={styles.smallIcon} style={{ color: cssColor(color) }} />
  );
}
