/*
 * Draws one list row: a button that chooses the item, with its mark, label and count, and a second
 * button for its menu if the item has one. Whether a colour is given settles the look, as rows
 * with one get the group style and a count in brackets.
 */
import InboxOutlined from '@mui/icons-material/InboxOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import type { CSSProperties, ElementType } from 'react';
import { ColorSwatchDot } from '../../ui_common/colors/color_swatch_dot.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { defaultGroupKey, type GroupNavigationItem } from './group_navigation.ts';
import styles from './navigation_row.module.css';

/** A view or a group in a list of them. Groups have a colour. */
export function NavigationRow({ item }: { readonly item: GroupNavigationItem }) {
  // The key ends up as data-key on the row, the attribute by which useGroupsByHand matches rows to
  // groups. onMore gets a point from a right click and the button element from a press on the
  // button, so it has to accept both.
  const { key, label, color, count, indent = 0, selected, tooltip = label, onChoose, onMore } = item;
  // Clamped to 0 to 4, so an indent of 6 counts as 4 and -1 as 0. The cast is needed because
  // CSSProperties knows no custom properties.
  const indentation = { '--indent': Math.min(Math.max(indent, 0), 4) } as CSSProperties;
  return (
    <li
      className={styles.row}
      style={indentation}
      data-key={key}
      onContextMenu={event => {
        // An item without a menu leaves the browser's own context menu in place.
        if (!onMore) return;
        event.preventDefault();
        onMore({ left: event.clientX, top: event.clientY });
      }}
    >
      <button
        type="button"
        className={styles.entry}
        title={tooltip}
        aria-current={selected}
        aria-label={`${label} ${count}`}
        onClick={onChoose}
      >
        <Mark item={item} />
        <span className={color === undefined ? styles.view : styles.group}>{label}</span>
        <span className={styles.count}>{color === undefined ? count : `(${count})`}</span>
      </button>
      {onMore && (
        <CvAppBarActionButton
          icon={<MoreHorizRounded />}
          tooltip={`管理${label}`}
          density="dense"
          iconSize={18}
          className={styles.more ?? ''}
          aria-haspopup="menu"
          onClick={event => onMore(event.currentTarget)}
        />
      )}
    </li>
  );
}

/**
 * An icon of the item wins over its colour; with neither there is no mark.
 */
function Mark({ item: { key, icon, color } }: { readonly item: GroupNavigationItem }) {
  const Icon = icon as ElementType | undefined;
  if (Icon) return <Icon className={styles.icon} />;
  if (color === undefined) return null;
  if (key === defaultGroupKey) {
    return <InboxOutlined className={styles.inbox} style={{ color: cssColor(color) }} />;
  }
  return <ColorSwatchDot color={color} />;
}
