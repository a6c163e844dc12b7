/*
 * Offers three ways to deal with a period that was never ended: put the question off, choose
 * another end, or accept the proposed one. Accepting goes through the page state, while another
 * date goes through the period editor.
 */
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { OpenEndQuestion } from '../../rules/open_end.ts';
import type { CyclePageState } from '../cycle_page.ts';
import { openPeriodEditor } from '../editor/open_cycle_editor.tsx';
import { CycleSectionCard } from '../look/cycle_section_card.tsx';
import styles from './open_end_card.module.css';

interface OpenEndCardProps {
  readonly page: CyclePageState;
  readonly question: OpenEndQuestion;
}

/** Asks for the forgotten end of a period. It covers nothing, so that nobody has to answer now. */
export function OpenEndCard({ page, question }: OpenEndCardProps) {
  const services = useContext(ServicesContext);
  const { period, proposedEnd, title, message, confirmLabel } = question;
  // The proposed end is passed along to fill in the form, so a period from 1 December may open
  // with 5 December already chosen.
  const chooseDate = () => openPeriodEditor(services, period.start, period, proposedEnd);
  // Putting off writes nothing: the card returns on the next day or when the page is seen again.
  return (
    <CycleSectionCard aria-label={title} className={styles.card}>
      <h2>{title}</h2>
      <p>{message}</p>
      <footer>
        <Button onClick={() => page.putOffEnd()}>稍后</Button>
        <Button onClick={() => page.guard.runCyclePageAction(chooseDate)}>其他日期</Button>
        <Button variant="contained" onClick={() => page.confirmEnd(question)}>
          {confirmLabel}
        </Button>
      </footer>
    </CycleSectionCard>
  );
}
