import { dateText } from '../../../calendar_core/days/date_texts.ts';
import type { DayLunarInfo } from '../../../calendar_core/festivals/day_labels.ts';
import { weekdayAndLunarDay } from '../../../ui_common/cards/day_texts.ts';
import styles from './day_hint.module.css';

interface DayHintProps {
  readonly info: DayLunarInfo;
  /** Lines of the card's own, before and after what every calendar says of the day. */
  readonly first?: readonly string[];
  readonly last?: readonly string[];
}

/** The hint for a day on which the pointer rests. */
export function DayHint({ info, first = [], last = [] }: DayHintProps) {
  const lines = [
    ...first,
    weekdayAndLunarDay(info.date),
    info.hasMark && info.label,
    dayOffText(info),
    ...last,
  ];
  return (
    <>
      <strong className={styles.line}>{dateText(info.date)}</strong>
      {[...lines.filter(Boolean).entries()].map(([place, line]) => (
        <span key={place} className={styles.line}>
          {line}
        </span>
      ))}
    </>
  );
}

/** Why people work on a day or have it off, where that is not as in every week. */
export function dayOffText({ badge, statutoryMark }: DayLunarInfo): string {
  if (badge === '班') return '调休补班';
  if (badge === '') return '';
  return statutoryMark === '休' ? '放假休息' : '休息日';
}
