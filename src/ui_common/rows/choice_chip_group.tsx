import { type ReactNode, useId } from 'react';
import styles from './chips.module.css';
import { ChipLabel, chipColor } from './pill_chip.tsx';

interface ChoiceChipItem<Id> {
  readonly id: Id;
  readonly label: string;
  readonly leading?: ReactNode;
  /** A colour in place of the accent colour. */
  readonly color?: string | undefined;
}

interface ChoiceChipGroupProps<Id> {
  /** What is chosen here, for screen readers. */
  readonly label: string;
  readonly items: readonly ChoiceChipItem<Id>[];
  readonly value: Id | null;
  readonly onChange: (id: Id) => void;
}

/** One choice among a few short ones, on as many lines as they need. */
export function ChoiceChipGroup<Id extends string | number>({
  label,
  items,
  value,
  onChange,
}: ChoiceChipGroupProps<Id>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={styles.group}>
      {items.map(item => (
        <label key={item.id} className={`${styles.chip} ${styles.choice}`} style={chipColor(item.color)}>
          <input type="radio" name={name} checked={item.id === value} onChange={() => onChange(item.id)} />
          {item.leading}
          <ChipLabel>{item.label}</ChipLabel>
        </label>
      ))}
    </div>
  );
}
