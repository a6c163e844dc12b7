import type { ComponentProps } from 'react';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { putCaretAtEnd } from '../../ui_common/keyboard/put_caret_at_end.tsx';
import { GrowingField } from './growing_field.tsx';
import styles from './name_area.module.css';

interface NameAreaProps extends ComponentProps<typeof GrowingField> {
  readonly onEnter: () => void;
}

/** The name of what a form is about, in larger letters. It has no line breaks of its own. */
export function NameArea({ onEnter, ...field }: NameAreaProps) {
  return (
    <GrowingField
      ref={putCaretAtEnd}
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
