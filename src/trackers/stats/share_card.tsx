/*
 * Draws a ring of category shares beside a legend and keeps the two in step. The shares become
 * slices with a text and a colour, and ring and legend read that same list. Pointing at the ring
 * reports a place, which is stored here and marks the legend entry at that place.
 */
import { type CSSProperties, useState } from 'react';
import { type Color, cssColor } from '../../ui_common/look/color.ts';
import { type CategoryShare, shareColor } from './category_share.ts';
import styles from './share_card.module.css';
import { ShareRing } from './share_ring.tsx';
import { formatStatValue, type StatsMetric, withUnit } from './stat_figures.ts';
import { StatsSection } from './stats_section.tsx';

interface ShareCardProps {
  readonly share: readonly CategoryShare[];
  readonly metric: StatsMetric;
  readonly unit: string;
  readonly color: Color;
}

/** 类别占比: how the records divide among the categories. */
export function ShareCard({ share, metric, unit, color }: ShareCardProps) {
  const [selected, setSelected] = useState<number | null>(null);
  // The order of `share` must be kept, since a place in this list links ring, legend and colour.
  // The unit is added to values but not to counts: 12.5 with kg reads "12.5 kg", while a count of
  // 3 stays "3".
  const slices = share.map(({ name, value, percent }, place) => ({
    name,
    value,
    percent,
    text: withUnit(formatStatValue(value, metric), metric === 'value' ? unit : ''),
    color: shareColor(color, place),
  }));
  return (
    <StatsSection title="类别占比">
      <div className={styles.share}>
        <ShareRing slices={slices} onSelect={setSelected} />
        <ul className={styles.legend}>
          {slices.map(({ name, text, color: own }, place) => (
            <li
              key={name}
              className={place === selected ? styles.selected : ''}
              style={{ '--slice': cssColor(own) } as CSSProperties}
            >
              <span>
                {name} · {text}
              </span>
            </li>
          ))}
        </ul>
      </div>
    </StatsSection>
  );
}
