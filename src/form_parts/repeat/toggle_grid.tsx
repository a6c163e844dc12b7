import styles from './toggle_grid.module.css';

interface ToggleGridProps<T> {
  /** The name of the whole choice, which is read out. */
  readonly label: string;
  readonly items: readonly { readonly value: T; readonly label: string }[];
  readonly chosen: readonly T[];
  readonly onToggle: (value: T) => void;
}

/** Days to switch on and off, seven in a line like those of a week. */
export function ToggleGrid<T extends string | number>({
  label,
  items,
  chosen,
  onToggle,
}: ToggleGridProps<T>) {
  return (
    <fieldset className={styles.grid} aria-label={label}>
      {items.map(item => (
        <button
          key={item.value}
          type="button"
          className={item.label.length > 2 ? styles.long : undefined}
          aria-pressed={chosen.includes(item.value)}
          onClick={() => onToggle(item.value)}
        >
          {item.label}
        </button>
      ))}
    </fieldset>
  );
}
