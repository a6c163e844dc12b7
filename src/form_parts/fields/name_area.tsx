import type { ComponentProps } from 'react';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { useFirstCaret } from '../../ui_common/keyboard/use_first_caret.tsx';
import { GrowingField } from './growing_field.tsx';
import styles from './name_area.module.css';

interface NameAreaProps extends ComponentProps<typeof GrowingField> {
  /** It was left by an earlier form: the next name takes its place. */
  readonly isOld: boolean;
  readonly onEnter: () => void;
}

/** The name of what a form is about, in larger letters. It has no line breaks of its own. */
export function NameArea({ isOld, onEnter, ...field }: NameAreaProps) {
  return (
    <GrowingField
      ref={useFirstCaret(isOld)}
      aria-label="名称"
      {...field}
      className={styles.name}
      onKeyDown={event => {
        if (!isEnter(event)) return;
        event.preventDefault();
        onEnter();
      }}
    />
  );
}
