/*
 * Draws the heading of a tracker as one button that leads to its appearance settings. Icon, colour
 * and name come straight from the item, so the heading changes when its parent passes a changed
 * one.
 */
import ButtonBase from '@mui/material/ButtonBase';
import { useContext } from 'react';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { RecordCategory } from '../data/record_category.ts';
import { showTrackerAppearance } from '../look/show_tracker_appearance.tsx';
import { TrackerIconTile } from '../look/tracker_item_icon.tsx';
import styles from './tracker_title.module.css';

interface TrackerTitleProps {
  /**
   * Its name is both the text shown and the key by which the appearance settings find the tracker.
   */
  readonly item: RecordCategory;
  /** Size of the icon; 0 leaves it out. */
  readonly badgeSize: number;
}

/** Icon and name of the tracker. A press opens 外观设置. */
export function TrackerTitle({ item, badgeSize }: TrackerTitleProps) {
  // Needed for the press alone; drawing the title takes nothing from the services.
  const services = useContext(ServicesContext);
  const { name, iconCodePoint, colorValue } = item;
  return (
    <h1 className={styles.heading}>
      <Hint title="外观设置" describeChild>
        <ButtonBase className={styles.title} onClick={() => showTrackerAppearance(services, name)}>
          {badgeSize > 0 && (
            <TrackerIconTile
              iconCodePoint={iconCodePoint}
              color={colorValue}
              size={badgeSize}
              iconSize={18}
            />
          )}
          <span className={styles.name}>{name}</span>
        </ButtonBase>
      </Hint>
    </h1>
  );
}
