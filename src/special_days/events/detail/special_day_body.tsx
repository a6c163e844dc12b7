/*
 * Lays out a special day that has already been looked up: the header with its cover, then the rows
 * of facts, then the milestones where there are some. One accent color, derived from the type of
 * the day, runs through all three.
 */
import { SpecialDayHeader } from '../../covers/special_day_header.tsx';
import { specialDayAccentColor } from '../../form/special_day_kind.ts';
import type { SpecialDayDetail } from '../texts/special_day_texts.ts';
import styles from './special_day_body.module.css';
import { SpecialDayInfoRows } from './special_day_info_rows.tsx';

/** A special day to read: its picture, and all that there is to know. */
export function SpecialDayBody({ detail }: { readonly detail: SpecialDayDetail }) {
  // The milestones may be absent from a detail. With the empty default the length check below
  // leaves out their block.
  const { item, title, hero, badge, subtitle, rows, milestones = [] } = detail;
  const { specialData } = item;
  if (!specialData) return null;
  const accentColor = specialDayAccentColor(specialData.type);
  return (
    <div className={styles.body}>
      <SpecialDayHeader
        cover={specialData}
        color={accentColor}
        title={title}
        hero={hero}
        badge={badge}
        subtitle={subtitle}
      />
      <SpecialDayInfoRows accentColor={accentColor} rows={rows} />
      {milestones.length > 0 && <SpecialDayInfoRows accentColor={accentColor} rows={milestones} />}
    </div>
  );
}
