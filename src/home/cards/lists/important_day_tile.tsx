import EventAvailableOutlined from '@mui/icons-material/EventAvailableOutlined';
import type { DateTime } from '../../../base/time/date_time.ts';
import { festivalIcon, specialDayIcons } from '../../../calendar_ui/day/item_icons.tsx';
import { PillBadge } from '../../../ui_common/cards/pill_badge.tsx';
import { usePalette } from '../../../ui_common/look/app_theme_provider.tsx';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { TitledTooltip } from '../../../ui_common/rows/titled_tooltip.tsx';
import type { SummaryRow } from '../../rows/summary_row.ts';
import styles from './important_day_tile.module.css';
import { inertWhileCutOff } from './inert_while_cut_off.tsx';

interface ImportantDayTileProps {
  readonly row: SummaryRow;
  readonly today: DateTime;
  readonly variant: 'small' | 'medium' | 'large';
  readonly onOpen: (anchor: Anchor) => void;
}

/** A day on a tile: what it is, and how long until then. */
export function ImportantDayTile({ row, today, variant, onOpen }: ImportantDayTileProps) {
  const { accent } = usePalette();
  const { title, line, date } = row;
  const daysLeft = date?.daysSince(today) ?? 0;
  const label = date ? labelOf(daysLeft) : row.trailing;
  const Icon = dayKindIcon(row);
  const badge = label && <PillBadge text={label} color={daysLeft < 0 ? undefined : accent} />;
  const count = daysLeft !== 0 && (
    <span className={styles.count}>
      <b>{Math.abs(daysLeft)}</b>
      <span className={styles.unit}> 天</span>
    </span>
  );
  const texts = (
    <span className={styles.texts}>
      <span className={styles.title}>{title}</span>
      {line && <span className={styles.line}>{line}</span>}
    </span>
  );
  return (
    <TitledTooltip title={title} message={line} isForMouseOnly>
      <li
        ref={inertWhileCutOff}
        data-row={row.key}
        className={`${styles.tile} ${styles[variant]} ${count ? '' : styles.ofToday}`}
      >
        <RowButton className={styles.content} onClick={event => onOpen(event.currentTarget)}>
          {variant === 'medium' ? (
            <>
              <Icon className={styles.icon} />
              {texts}
              <span className={styles.days}>
                {badge}
                {count}
              </span>
            </>
          ) : (
            <>
              <span className={styles.label}>
                {count && <Icon className={styles.icon} />}
                {badge}
              </span>
              {count || <Icon className={styles.picture} />}
              {texts}
            </>
          )}
        </RowButton>
      </li>
    </TitledTooltip>
  );
}

function labelOf(daysLeft: number): string {
  if (daysLeft === 0) return '今天';
  return daysLeft < 0 ? '已过' : '还有';
}

function dayKindIcon({ title, source }: SummaryRow) {
  if (source.kind === 'festival') return festivalIcon(title, source.isSolarTerm);
  return source.kind === 'specialDay' ? specialDayIcons[source.type] : EventAvailableOutlined;
}
