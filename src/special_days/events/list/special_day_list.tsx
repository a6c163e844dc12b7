/*
 * Draws the list of one kind of special day as cards, or an empty state that offers to create the
 * first. It keeps no state: the cards arrive ready with their texts, and opening and creating are
 * left to the callbacks of the owner.
 */
import StarRounded from '@mui/icons-material/StarRounded';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { LazyRows } from '../../../ui_common/lists/lazy_rows.tsx';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { SpecialDayListCard } from '../../cards/special_day_list_card.tsx';
import {
  type SpecialDayKind,
  specialDayAccentColor,
  specialDayKindLabel,
} from '../../form/special_day_kind.ts';
import { specialDayKindIcon } from '../../form/special_day_kind_icon.tsx';
import type { SpecialDayCard } from '../texts/special_day_texts.ts';
import styles from './special_day_list.module.css';

interface SpecialDayListProps {
  readonly kind: SpecialDayKind;
  readonly days: readonly SpecialDayCard[];
  /** Id of the day that is open beside the list. */
  readonly openId: string | null;
  readonly onOpen: (id: string) => void;
  /**
   * Gets the button that was pressed, so that the editor can be anchored to it.
   */
  readonly onCreate: (button: Anchor) => unknown;
}

export function SpecialDayList({ kind, days, openId, onOpen, onCreate }: SpecialDayListProps) {
  // The empty state replaces the whole list, so LazyRows below has at least one row.
  if (days.length === 0) {
    return (
      <EmptyState
        icon={specialDayKindIcon(kind)}
        text={`暂无${specialDayKindLabel(kind)}`}
        action={{ label: `新建${specialDayKindLabel(kind)}`, run: onCreate }}
      />
    );
  }
  // The sign of daysLeft is split off for the card: -3 gives days 3 with passed true, while 0
  // gives days 0 with passed false, so today does not count as passed. Captions are joined by line
  // breaks, and the subtitle may have as many lines as there are captions.
  return (
    <div className={styles.list}>
      <LazyRows
        rows={days}
        rowHeight={84}
        drawnAtOnce={16}
        label={specialDayKindLabel(kind)}
        className={styles.block}
        draw={({ item, nextDate, daysLeft, captions, label, badge }) => (
          <li key={item.id}>
            <SpecialDayListCard
              date={nextDate}
              title={item.title}
              subtitle={captions.join('\n')}
              subtitleMaxLines={captions.length}
              accentColor={specialDayAccentColor(kind)}
              days={Math.abs(daysLeft)}
              label={label}
              passed={daysLeft < 0}
              leading={item.star && <StarRounded titleAccess="星标" className={styles.star} />}
              badgeTopText={badge?.top}
              badgeMainText={badge?.main}
              isOpen={item.id === openId}
              onClick={() => onOpen(item.id)}
            />
          </li>
        )}
      />
    </div>
  );
}
