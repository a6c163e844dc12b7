import { Fragment } from 'react';
import styles from './dotted_text.module.css';

/** "王老师 · 教学楼 A201", of which no line begins or ends with a dot. */
export function DottedText({ text }: { readonly text: string }) {
  return text.split(' · ').map((part, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing but their order.
    <Fragment key={at}>
      {at > 0 && <span className={styles.dot}> </span>}
      {part}
    </Fragment>
  ));
}
