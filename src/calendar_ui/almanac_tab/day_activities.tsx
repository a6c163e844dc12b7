/*
 * Lists what the almanac advises for and against on a lunar date, up to six names each, with a
 * fixed phrase for an empty list.
 */
import { dayYiJi } from '../../calendar_core/almanac/day_activities.ts';
import type { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import styles from './day_activities.module.css';

/** So many of each have room. */
const mostShown = 6;

export function DayActivities({ lunar }: { readonly lunar: LunarDate }) {
  const { yi, ji } = dayYiJi(lunar);
  return (
    <dl className={styles.activities}>
      <div className={styles.yi}>
        <dt>宜</dt>
        <dd>{listed(yi, '诸事不宜')}</dd>
      </div>
      <div className={styles.ji}>
        <dt>忌</dt>
        <dd>{listed(ji, '无')}</dd>
      </div>
    </dl>
  );
}

function listed(names: readonly string[], ifNone: string): string {
  // Of eight names the first six are shown. The no-break space ties each dot to the name before
  // it, so no line begins with a dot.
  return names.length > 0 ? names.slice(0, mostShown).join('\u00a0· ') : ifNone;
}
