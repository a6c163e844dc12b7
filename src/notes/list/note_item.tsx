/*
 * Wraps a note in the list item shared by all looks, adding colour, highlight, selection box,
 * context menu and swipe actions. `look` selects the component that draws the inside. The memo
 * compares props one by one by identity, so callers must pass unchanged values on as they are.
 */
import { memo, useContext } from 'react';
import { SelectionBox } from '../../ui_common/selection/selection_box.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { SwipeCell } from '../../ui_common/swipe/swipe_cell.tsx';
import { noteSwipeActions, showNoteMenu } from '../attributes/note_menu.tsx';
import { moveChosenNotes } from '../organise/move_notes.tsx';
import { NoteCard } from './note_card.tsx';
import { noteColors } from './note_colors.tsx';
import { NoteCompactRow } from './note_compact_row.tsx';
import styles from './note_item.module.css';
import type { NoteItemProps } from './note_item_parts.tsx';
import { NoteRow } from './note_row.tsx';

const looks = { row: NoteRow, compact: NoteCompactRow, card: NoteCard };

/** A note in the list or the grid, drawn anew only when something about this very note has changed. */
export const NoteItem = memo(function NoteItem(item: NoteItemProps) {
  const services = useContext(ServicesContext);
  const { note, page, look, isHighlighted, isSelecting, isSinglePane } = item;
  // Needs the capital letter: JSX would take a lowercase name for an HTML element.
  const Look = looks[look];
  const body = (
    <div className={styles.body}>
      {isSelecting && <SelectionBox isSelected={isHighlighted} className={styles.box} />}
      <Look {...item} />
    </div>
  );
  return (
    <li
      className={[styles.item, styles[look], isHighlighted && styles.highlighted].filter(Boolean).join(' ')}
      style={noteColors(note.colorValue)}
      data-row={note.id}
      data-colored={note.colorValue !== 0}
      onContextMenu={event => {
        event.preventDefault();
        // `isHighlighted` alone is not enough, since outside selection it marks the open note.
        const isChosen = isSelecting && isHighlighted;
        const place = isSinglePane ? 'sheet' : { left: event.clientX, top: event.clientY };
        // A chosen note can have the whole choice moved; for others the menu can start selecting
        // with this note instead.
        void showNoteMenu(services, note.id, place, {
          show: id => page.showNote(id),
          select: isChosen ? undefined : id => page.startOrganising(id),
          moveChosen: isChosen ? () => moveChosenNotes(page) : undefined,
        });
      }}
    >
      {isSinglePane && !isSelecting && look !== 'card' ? (
        <SwipeCell {...noteSwipeActions(services, note.id)}>{body}</SwipeCell>
      ) : (
        body
      )}
    </li>
  );
});
