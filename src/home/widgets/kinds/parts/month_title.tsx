import { DateTime } from '../../../../base/time/date_time.ts';
import { monthText } from '../../../../calendar_core/days/date_texts.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../../../../month_grid/month_geometry.ts';
import styles from './month_title.module.css';
import { TurnHead } from './turn_head.tsx';
import { useTurns } from './use_turns.tsx';

interface ShownMonth {
  /** The first day of the month. */
  readonly month: DateTime;
  /** Shows the month that is so many away from that of today. */
  readonly turnTo: (months: number) => void;
  readonly turns: number;
}

/** The month of today, until the user turns to another one, at most `mostTurns` away. `today` is an `epochDay`. */
export function useShownMonth(today: number, mostTurns = Infinity): ShownMonth {
  const [turns, setTurns] = useTurns(today);
  return {
    month: firstOfMonthSince1900(monthIndexSince1900(DateTime.ofEpochDay(today)) + turns),
    turns,
    turnTo: months => setTurns(Math.min(Math.max(months, -mostTurns), mostTurns)),
  };
}

/** The name of the month above its days, with arrows that turn to others. */
export function MonthTitle({ shown: { month, turns, turnTo } }: { readonly shown: ShownMonth }) {
  return (
    <TurnHead
      text={monthText(month)}
      unit="个月"
      onTurn={step => turnTo(turns + step)}
      onToday={() => turnTo(0)}
      className={styles.title}
    />
  );
}
