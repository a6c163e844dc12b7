import { useId } from 'react';
import styles from './mode_tabs.module.css';

interface ModeTabsProps<Value> {
  /** Says what is chosen here, for screen readers. */
  readonly label: string;
  readonly tabs: readonly { readonly value: Value; readonly label: string }[];
  readonly value: Value;
  readonly onChange: (value: Value) => void;
}

/** Tabs for several ways to do the same thing, side by side over the whole width. */
export function ModeTabs<Value extends string>({
  label,
  tabs,
  value: chosen,
  onChange,
}: ModeTabsProps<Value>) {
  const name = useId();
  return (
    <div role="radiogroup" aria-label={label} className={styles.tabs}>
      {tabs.map(({ value, label: text }) => (
        <label key={value} className={styles.tab}>
          <input type="radio" name={name} checked={value === chosen} onChange={() => onChange(value)} />
          {text}
        </label>
      ))}
    </div>
  );
}
