/*
 * Lays a frame with a handle at its upper and lower end over one tile of a day, chosen by the ids
 * of the selected and hovered items in the shared GridHands. Nothing is written here: a press on a
 * handle is read back from its data attributes by the gestures of the grid.
 */
import { calendarAccountManagerKey } from '../../../events/calendars/calendar_account_manager.ts';
import { canEditOccurrence } from '../../../events/operations/calendar_rights.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { tileStyle } from '../timed_item_tile.tsx';
import type { TimedTile } from '../timed_tiles.ts';
import type { GridHands } from './grid_hands.ts';
import styles from './tile_handles.module.css';

interface TileHandlesProps {
  readonly hands: GridHands;
  /** The tiles of one day. */
  readonly tiles: readonly TimedTile[];
}

/** Handles at both ends of an item: the one under the mouse, or the one on which a finger has rested. */
export function TileHandles({ hands, tiles }: TileHandlesProps) {
  const isHeld = (id: string) => id === hands.selectedItemId.value || id === hands.hoveredItemId.value;
  // Looks only among the tiles of this day, so an item held in another column gives undefined and
  // no frame here.
  const find = () => tiles.find(({ entry }) => isHeld(entry.id));
  const selected = useNotifier(hands.selectedItemId, find);
  const hovered = useNotifier(hands.hoveredItemId, find);
  const calendars = useService(calendarAccountManagerKey);
  const tile = selected ?? hovered;
  const isStretching = useNotifier(hands.preview, () => hands.preview.value !== null);
  // This has to stay below the hooks, which React needs in the same order at each render.
  if (!tile || !canEditOccurrence(calendars, tile.entry)) return null;
  return (
    <li
      aria-hidden
      className={isStretching ? `${styles.frame} ${styles.busy}` : styles.frame}
      style={{
        ...tileStyle(tile),
        color: tile.entry.color === null ? 'var(--cv-accent)' : cssColor(tile.entry.color),
      }}
    >
      {!tile.beginsEarlier && <Handle tile={tile} edge="start" />}
      {!tile.endsLater && <Handle tile={tile} edge="end" />}
    </li>
  );
}

/**
 * An end that lies on another day gets no handle. The lanes are written as numbers with spaces
 * between, such as "0 1 2", and takeHold splits them again for the preview.
 */
function Handle({ tile, edge }: { readonly tile: TimedTile; readonly edge: 'start' | 'end' }) {
  return (
    <span
      data-item={tile.entry.id}
      data-edge={edge}
      data-lanes={[tile.lane, tile.laneSpan, tile.laneCount].join(' ')}
      className={`${styles.handle} ${styles[edge]}`}
    />
  );
}
