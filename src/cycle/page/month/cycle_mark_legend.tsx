/*
 * Draws one entry with a tooltip for each item of `cycleMarkLegend`.
 */
import { Hint } from '../../../ui_common/hints/hint.tsx';
import { cycleMarkLegend } from '../../rules/cycle_day.ts';
import { CycleMark, OvulationFlower } from './cycle_mark.tsx';
import styles from './cycle_month.module.css';

/** What the marks of the days mean. */
export function CycleMarkLegend() {
  // Ovulation is shown by the flower that also stands below its day, the other marks by a disc
  // without a number.
  return (
    <ul className={styles.legend}>
      {cycleMarkLegend.map(({ mark, label, tooltip }) => (
        <Hint key={mark} title={tooltip} describeChild>
          <li>
            {mark === 'ovulation' ? <OvulationFlower /> : <CycleMark mark={mark} />}
            {label}
          </li>
        </Hint>
      ))}
    </ul>
  );
}
