import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { hasReducedMotion } from '../../ui_common/charts/reduced_motion.tsx';
import styles from './step_switch.module.css';

const growing = { duration: 260, easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)' };

interface StepSwitchProps<Step extends string> {
  readonly step: Step;
  readonly draw: (step: Step) => ReactNode;
}

/** Replaces one step by another. The height follows. */
export function StepSwitch<Step extends string>({ step, draw }: StepSwitchProps<Step>) {
  const [shown, setShown] = useState<{ step: Step; left: Step | null }>({ step, left: null });
  if (shown.step !== step) setShown({ step, left: shown.step });
  const frame = useRef<HTMLDivElement>(null);
  const height = useRef<number | null>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each step has a height of its own.
  useLayoutEffect(() => {
    const element = frame.current;
    if (!element) return;
    const before = height.current;
    height.current = element.offsetHeight;
    if (before === null || hasReducedMotion()) return;
    element.animate({ height: [`${before}px`, `${height.current}px`] }, growing);
  }, [step]);

  return (
    <div ref={frame} className={styles.frame}>
      {shown.left && (
        <div
          key={shown.left}
          inert
          className={styles.leaving}
          onAnimationEnd={({ target, currentTarget }) => {
            if (target === currentTarget) setShown({ step, left: null });
          }}
        >
          {draw(shown.left)}
        </div>
      )}
      <div key={step} className={shown.left ? styles.entering : ''}>
        {draw(step)}
      </div>
    </div>
  );
}
