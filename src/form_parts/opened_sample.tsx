/*
 * Runs the given `open` function through a button that is pressed once on mounting, and prints the
 * result as JSON in a status line.
 */
import Button from '@mui/material/Button';
import { useEffect, useRef, useState } from 'react';
import { type Presenter, presenterKey } from '../ui_common/dialogs/presenter.ts';
import { useService } from '../ui_common/state/services_context.tsx';
import styles from './opened_sample.module.css';

interface OpenedSampleProps {
  readonly open: (presenter: Presenter) => Promise<unknown>;
}

/** A dialog for the gallery, open from the start, with what was answered below its button. */
export function OpenedSample({ open }: OpenedSampleProps) {
  const presenter = useService(presenterKey);
  const [answer, setAnswer] = useState('还没有选择');
  const button = useRef<HTMLButtonElement>(null);
  // Clicking the real button makes the first opening take the same path as a later press. The
  // empty dependency list keeps a new drawing from opening the dialog again.
  useEffect(() => button.current?.click(), []);
  return (
    <main className={styles.page}>
      <Button
        ref={button}
        variant="outlined"
        onClick={async () => setAnswer(JSON.stringify(await open(presenter)))}
      >
        打开
      </Button>
      <p role="status">{answer}</p>
    </main>
  );
}
