import AddRounded from '@mui/icons-material/AddRounded';
import type { DateCardProgress } from './date_card_progress.ts';
import styles from './date_card_progress_row.module.css';
import { type ProgressKind, percentText, progressLabels } from './progress_kinds.ts';
import { TimeProgressRing } from './time_progress_ring.tsx';

interface DateCardProgressRowProps {
  readonly progress: DateCardProgress;
  readonly onOpenLifeSettings: () => void;
}

/** Rings for how much of the week, the month and so on is over, in the colours of the card. */
export function DateCardProgressRow({ progress, onOpenLifeSettings }: DateCardProgressRowProps) {
  return (
    <ul className={styles.row}>
      {[...progress].map(([kind, value]) => (
        <li key={kind} className={styles[kind]}>
          {kind === 'life' ? (
            <button type="button" onClick={onOpenLifeSettings}>
              <Item kind={kind} value={value} />
            </button>
          ) : (
            <Item kind={kind} value={value} />
          )}
        </li>
      ))}
    </ul>
  );
}

function Item({ kind, value }: { readonly kind: ProgressKind; readonly value: number | null }) {
  return (
    <>
      <span>{progressLabels[kind]}</span>
      <TimeProgressRing progress={value} size={54} thickness={5} color="var(--kind)">
        {value === null ? (
          <span className={styles.unset}>
            <AddRounded />
            设置
          </span>
        ) : (
          percentText(value)
        )}
      </TimeProgressRing>
    </>
  );
}
