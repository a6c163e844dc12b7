import { type KeyboardEvent, memo, useId, useState } from 'react';
import { TypedOption } from './typed_option.ts';
import { useWheel } from './use_wheel.tsx';
import styles from './wheel_column.module.css';

interface WheelColumnProps {
  /** The name of the wheel, which is read out. */
  readonly label: string;
  /** Whether the name also stands over the wheel. */
  readonly isLabelShown?: boolean;
  readonly options: readonly string[];
  /** The place of the chosen option. */
  readonly value: number;
  /** Called for each option that comes to the middle while the wheel turns. */
  readonly onChange: (value: number) => void;
}

const steps: Readonly<Record<string, number>> = {
  ArrowUp: -1,
  ArrowDown: 1,
  PageUp: -5,
  PageDown: 5,
  Home: Number.NEGATIVE_INFINITY,
  End: Number.POSITIVE_INFINITY,
};

/** A choice on a wheel. Several stand side by side in a flex row. */
export function WheelColumn({ label, isLabelShown, options, value, onChange }: WheelColumnProps) {
  const id = useId();
  const [typed] = useState(() => new TypedOption());
  const { turnTo, handlers } = useWheel(options.length, value, onChange);

  function press(event: KeyboardEvent): void {
    if (event.ctrlKey || event.altKey || event.metaKey) return;
    const step = steps[event.key];
    const next = /^\d$/.test(event.key) ? typed.find(options, event.key, event.timeStamp) : null;
    if (step === undefined && next === null) return;
    event.preventDefault();
    turnTo(next ?? value + (step ?? 0));
  }

  return (
    <div className={styles.column}>
      {isLabelShown && <div aria-hidden>{label}</div>}
      <div className={styles.window}>
        <div
          {...handlers}
          role="listbox"
          tabIndex={0}
          aria-label={label}
          aria-activedescendant={`${id}-${value}`}
          className={styles.wheel}
          onKeyDown={press}
        >
          {options.map((text, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a wheel keeps its places when their texts change.
            <WheelOption key={index} id={`${id}-${index}`} text={text} isSelected={index === value} />
          ))}
        </div>
      </div>
    </div>
  );
}

interface WheelOptionProps {
  readonly id: string;
  readonly text: string;
  readonly isSelected: boolean;
}

/** An entry of the wheel. It is a `memo`, so that turning the wheel draws only two of them again. */
const WheelOption = memo(function WheelOption({ id, text, isSelected }: WheelOptionProps) {
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: the wheel has the focus for all of them.
    <div id={id} role="option" aria-selected={isSelected} className={styles.option}>
      {text}
    </div>
  );
});
