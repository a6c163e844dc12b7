import Button from '@mui/material/Button';
import { useEffect, useRef } from 'react';
import { type Presenter, presenterKey } from '../dialogs/presenter.ts';
import type { Anchor } from '../menus/menu_place.ts';
import { useService } from '../state/services_context.tsx';
import styles from './opener_buttons.module.css';

/** Functions that open one dialog, menu or picker each, and give what was answered. */
export type Openers = Readonly<Record<string, (presenter: Presenter, button: Anchor) => Promise<unknown>>>;

interface OpenerButtonsProps {
  readonly openers: Openers;
  /** The one that is open from the start. */
  readonly opened: string | undefined;
  readonly onAnswer: (answer: string, name: string) => void;
}

/** A button in the gallery for each thing that opens. */
export function OpenerButtons({ openers, opened, onAnswer }: OpenerButtonsProps) {
  const presenter = useService(presenterKey);
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    if (opened !== undefined) button.current?.click();
  }, [opened]);
  return (
    <div className={styles.buttons}>
      {Object.entries(openers).map(([name, open]) => (
        <Button
          key={name}
          ref={name === opened ? button : null}
          variant="outlined"
          onClick={async ({ currentTarget }) =>
            onAnswer(JSON.stringify(await open(presenter, currentTarget)), name)
          }
        >
          {name}
        </Button>
      ))}
    </div>
  );
}
