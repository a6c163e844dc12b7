/*
 * Shows one special day next to a list, with the same state, actions and body as the page of its
 * own. Here the owner passes onClose, which the state calls once the day is deleted or gone.
 */
import { useContext } from 'react';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { SpecialDayActions } from './special_day_actions.tsx';
import { SpecialDayBody } from './special_day_body.tsx';
import { SpecialDayState } from './special_day_page.ts';
import styles from './special_day_pane.module.css';

interface SpecialDayPaneProps {
  readonly id: string;
  readonly onClose: () => void;
}

/** A special day beside the list of its kind. */
export function SpecialDayPane({ id, onClose }: SpecialDayPaneProps) {
  const services = useContext(ServicesContext);
  const day = useViewState(SpecialDayState, { services, id, onClose });
  const { detail } = day;
  // Nothing is drawn until the day is found, and an id that leads nowhere leaves the pane blank.
  if (!detail) return null;
  return (
    <article aria-label={detail.item.title}>
      <header className={styles.header}>
        <h2>{detail.item.title}</h2>
        <SpecialDayActions day={day} />
      </header>
      <SpecialDayBody detail={detail} />
    </article>
  );
}
