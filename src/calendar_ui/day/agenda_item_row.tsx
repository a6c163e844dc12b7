import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import { type CSSProperties, memo, useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { PillBadge } from '../../ui_common/cards/pill_badge.tsx';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor, layOver, withOpacity } from '../../ui_common/look/color.ts';
import { blendUntilContrast } from '../../ui_common/look/contrast.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import styles from './agenda_item_row.module.css';
import { detailText, timeTextOn } from './agenda_item_texts.ts';
import { findSeries } from './find_series.ts';
import { EntryIcon, kindIcon, leadingIcon } from './item_icons.tsx';
import { rowLabel } from './item_labels.ts';
import { ItemTick, ItemTitle, OpenItemButton } from './row_parts.tsx';
import { useItemColor } from './use_item_color.tsx';

interface AgendaItemRowProps {
  readonly entry: ViewEntry;
  readonly listDate: DateTime;
  /** Whether the row is a dense one, for cards. */
  readonly compact: boolean;
}

/** An item in the list of a day. It is drawn anew only when something about this very item has changed. */
export const AgendaItemRow = memo(function AgendaItemRow({ entry, listDate, compact }: AgendaItemRowProps) {
  return compact ? <CompactRow {...{ entry, listDate }} /> : <FullRow {...{ entry, listDate }} />;
});

type RowProps = Omit<AgendaItemRowProps, 'compact'>;

function FullRow({ entry, listDate }: RowProps) {
  const services = useContext(ServicesContext);
  const { surface } = usePalette();
  const color = useItemColor(entry.color);
  const LeadingIcon = leadingIcon(entry);
  const time = timeTextOn(entry, listDate);
  const place = entry.kind === 'event' && entry.location?.trim();
  return (
    <li className={styles.row} style={{ '--own': cssColor(color) } as CSSProperties} data-row={entry.id}>
      {entry.kind === 'todo' && <ItemTick entry={entry} />}
      {LeadingIcon && <EntryIcon entry={entry} Icon={LeadingIcon} size={16} className={styles.kind} />}
      <OpenItemButton entry={entry} day={listDate}>
        <span className={styles.head}>
          <ItemTitle entry={entry} className={styles.title} />
          <span className={styles.label}>
            <PillBadge
              text={rowLabel(entry, findSeries(services, entry))}
              color={color}
              background={layOver(withOpacity(color, 0.12), surface)}
            />
          </span>
        </span>
        {(time || place) && (
          <span className={styles.details}>
            {time && <AccessTimeRounded />}
            {time && <span className={styles.time}>{time}</span>}
            {place && <PlaceOutlined />}
            {place && <span className={styles.place}>{place}</span>}
          </span>
        )}
      </OpenItemButton>
    </li>
  );
}

function CompactRow({ entry, listDate }: RowProps) {
  const services = useContext(ServicesContext);
  const palette = usePalette();
  const color = useItemColor(entry.color);
  const Icon = kindIcon(entry);
  const iconColor = cssColor(blendUntilContrast(palette, color, palette.surface));
  return (
    <li className={styles.compact} style={{ '--own': cssColor(color) } as CSSProperties} data-row={entry.id}>
      <span className={styles.leading}>
        {entry.kind === 'todo' ? (
          <ItemTick entry={entry} />
        ) : Icon ? (
          <EntryIcon entry={entry} Icon={Icon} size={16} style={{ color: iconColor }} />
        ) : (
          <span className={styles.bar} />
        )}
      </span>
      <OpenItemButton entry={entry} day={listDate}>
        <ItemTitle entry={entry} className={styles.title} />
        <span className={styles.detail}>{detailText(entry, listDate, findSeries(services, entry))}</span>
      </OpenItemButton>
    </li>
  );
}
