/*
 * Draws one tracker as a row or a card and passes on what the user does with it. The facts arrive
 * ready made as props, so nothing here reads the stores, and memoising works as long as the parent
 * passes identical objects for unchanged trackers. A press on the name goes to the list state,
 * which decides what it means; the context menu and the swipe actions act on the tracker by its
 * name.
 */
import { memo, useContext } from 'react';
import { StarAndLock } from '../../groups/page/star_and_lock.tsx';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { SelectionBox } from '../../ui_common/selection/selection_box.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { SwipeCell } from '../../ui_common/swipe/swipe_cell.tsx';
import type { RecordCategory } from '../data/record_category.ts';
import { toneStyle } from '../look/tone_style.tsx';
import { TrackerIconTile } from '../look/tracker_item_icon.tsx';
import styles from './tracker_item.module.css';
import type { TrackerFacts, TrackerListState } from './tracker_list.ts';
import { showTrackerMenu, trackerSwipeActions } from './tracker_menu.tsx';

interface TrackerItemProps extends TrackerFacts {
  readonly list: TrackerListState;
  readonly item: RecordCategory;
  readonly look: 'row' | 'card';
  /** Whether the tracker is open or, while trackers are being chosen, chosen. */
  readonly isHighlighted: boolean;
  readonly isChoosing: boolean;
  readonly isSinglePane: boolean;
}

/** A tracker in the list or the grid, drawn anew only when something about this very tracker has changed. */
export const TrackerItem = memo(function TrackerItem(props: TrackerItemProps) {
  const services = useContext(ServicesContext);
  const { list, item, look, isHighlighted, isChoosing, isSinglePane } = props;
  // Built once, then either wrapped for swiping or used as it is. Swiping is for rows in a single
  // pane only, and not while trackers are being chosen.
  const body = (
    <div className={styles.body}>
      {isChoosing && <SelectionBox isSelected={isHighlighted} className={styles.box} />}
      {look === 'row' ? <Row {...props} /> : <Card {...props} />}
    </div>
  );
  return (
    <li
      data-row={item.name}
      className={`${styles.item} ${styles[look]} ${isHighlighted ? styles.highlighted : ''}`}
      style={toneStyle(item.colorValue)}
      onContextMenu={event => {
        // Comes before the check below, so that the browser's own menu stays away while choosing
        // too.
        event.preventDefault();
        if (isChoosing) return;
        // A single pane gets a sheet; otherwise the menu opens where the pointer is.
        const place = isSinglePane ? 'sheet' : { left: event.clientX, top: event.clientY };
        void showTrackerMenu(services, item.name, place, list.props.onShow);
      }}
    >
      {isSinglePane && !isChoosing && look === 'row' ? (
        <SwipeCell {...trackerSwipeActions(services, item.name)}>{body}</SwipeCell>
      ) : (
        body
      )}
    </li>
  );
});

/**
 * The age stands in the markup twice, below the name and at the end, so a change to it belongs in
 * both places. A row leaves out the value.
 */
function Row(props: TrackerItemProps) {
  const { item, count, age, tag } = props;
  return (
    <>
      <span className={styles.icon}>
        <TrackerIconTile iconCodePoint={item.iconCodePoint} color={item.colorValue} size={44} />
      </span>
      <div className={styles.texts}>
        <span className={styles.heading}>
          <StarAndLock item={item} />
          <Name {...props} />
        </span>
        <span className={styles.facts}>
          共{count}次{tag !== '' && <span className={styles.tag}>{tag}</span>}
          <span className={styles.ageBelow}>{age}</span>
        </span>
      </div>
      <span className={styles.age}>{age}</span>
    </>
  );
}

/**
 * An empty value, as a locked tracker has, leaves the count alone: 2 records show 2次, and with the
 * value 6 they show 2次 · 6.
 */
function Card(props: TrackerItemProps) {
  const { item, count, age, tag, value } = props;
  return (
    <>
      <TrackerIconTile iconCodePoint={item.iconCodePoint} color={item.colorValue} size={34} iconSize={18} />
      <Name {...props} />
      <span className={value === '' ? styles.use : styles.value}>
        {count}次{value !== '' && ` · ${value}`}
      </span>
      <span className={styles.foot}>
        {tag !== '' && <span className={styles.tag}>{tag}</span>}
        {age}
      </span>
      <span className={styles.marks}>
        <StarAndLock item={item} />
      </span>
    </>
  );
}

/**
 * The same highlight is announced as pressed while choosing and as current otherwise; `undefined`
 * leaves the other attribute out. The button is not reached with the Tab key.
 */
function Name({ list, item, isChoosing, isHighlighted }: TrackerItemProps) {
  return (
    <RowButton
      tabIndex={-1}
      className={styles.name}
      aria-pressed={isChoosing ? isHighlighted : undefined}
      aria-current={!isChoosing && isHighlighted ? 'true' : undefined}
      onClick={() => list.press(item.name)}
    >
      {item.name}
    </RowButton>
  );
}
