import { memo, useContext, useLayoutEffect, useMemo } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { usePhoneRail } from '../../ui_common/look/use_phone_layout.tsx';
import { useCompactScreen, useHingeSplit } from '../../ui_common/look/use_screen.tsx';
import { aroundHinge } from '../../ui_common/split/around_hinge.ts';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { TodoViewProps } from '../page/todo_view.tsx';
import { BoardColumnCard } from './board_column_card.tsx';
import { BoardToolbar } from './board_toolbar.tsx';
import { trackCount } from './board_tracks.ts';
import styles from './todo_board.module.css';
import { TodoBoardState } from './todo_board.ts';

/** The todos in columns, one for each list or tag. */
export const TodoBoard = memo(function TodoBoard(props: TodoViewProps) {
  // The remaining props go on to each card through list; view is taken out so that it does not go
  // along.
  const { view: _, todos, arrangement, onSingleColumn, ...list } = props;
  const services = useContext(ServicesContext);
  const board = useViewState(TodoBoardState, { services, arrangement });
  const { groupBy, focusedKey } = board;
  // biome-ignore lint/correctness/useExhaustiveDependencies: what they stand for is a setting that the board reads itself.
  const found = useMemo(() => board.columnsOf(todos), [board, todos, groupBy]);
  const columns = board.inOrder(found);
  const shown = board.shown(columns);
  const isSingle = shown.length === 1;
  // Tells the parent whether just one column is in sight. The cleanup reports false, so the parent
  // is not left with true once the board is gone.
  useLayoutEffect(() => {
    onSingleColumn?.(isSingle);
    return () => onSingleColumn?.(false);
  }, [isSingle, onSingleColumn]);

  const [box, measure] = useBox();
  const hinge = useHingeSplit();
  const panes = hinge && aroundHinge(hinge, box);
  const isSplit = panes?.isSideBySide === true;
  // On a split screen the toolbar and the notice for an empty board keep to the first pane and do
  // not run across the hinge.
  const headWidth = isSplit ? panes.firstSize : box.width;
  const isCompact = useCompactScreen();
  const isOnSide = usePhoneRail();
  const isPhone = isCompact && !isOnSide;
  const { todoBoardLayout: layout } = services.get(appSettingsKey);
  const count = trackCount({ width: box.width, columnCount: shown.length, layout, isPhone });
  // Around a hinge the columns alternate by place, whatever their heights: five of them give [0,
  // 2, 4] and [1, 3]. flatMap drops the places of the other side, as they yield empty arrays.
  const tracks = isSplit
    ? [0, 1].map(side => shown.flatMap((_, place) => (place % 2 === side ? place : [])))
    : board.tracksOf(shown, count, list.query);
  // minmax(0, 1fr) lets a track become narrower than its content, which a plain 1fr would not, so
  // long titles cannot push the grid wider.
  const look = isSplit
    ? { gridTemplateColumns: `${panes.firstSize - 12}px minmax(0, 1fr)`, columnGap: panes.gap }
    : { gridTemplateColumns: `repeat(${count}, minmax(0, 1fr))` };

  // The grid below has layout, focus and track count in its key. When one of them changes, React
  // mounts the cards anew, and state held inside them is lost.
  return (
    <div ref={measure} className={styles.board}>
      <BoardToolbar board={board} columns={columns} width={headWidth} />
      {shown.length === 0 && (
        <div className={styles.empty} style={{ width: headWidth }}>
          <EmptyState text={`当前条件下暂无可显示的${groupBy === 'tag' ? '标签' : '清单'}列`} />
        </div>
      )}
      <div className={styles.scroller}>
        <div key={`${layout} ${focusedKey} ${tracks.length}`} className={styles.grid} style={look}>
          {tracks.map((places, track) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a track is its place.
            <div key={track} className={styles.track}>
              {places.map((place, row) => {
                // Tracks hold indexes and not columns, so they must have been made for this very
                // list in this order.
                const column = shown[place];
                return (
                  column && (
                    <BoardColumnCard
                      key={column.key}
                      board={board}
                      column={column}
                      columns={columns}
                      isFocused={column.key === focusedKey}
                      isFirst={row === 0}
                      isPhone={isPhone}
                      {...list}
                    />
                  )
                );
              })}
            </div>
          ))}
        </div>
      </div>
    </div>
  );
});
