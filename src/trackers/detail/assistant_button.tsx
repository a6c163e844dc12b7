/*
 * Offers a floating button where the assistant has abilities, and on a press loads the code that
 * asks about this tracker, with the button as its anchor.
 */
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import Fab from '@mui/material/Fab';
import { type MouseEvent, useRef } from 'react';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import styles from './assistant_button.module.css';
import type { TrackerDetailState } from './tracker_detail.ts';

/** The button that asks Corvi助手 about the records. */
export function AssistantButton({ detail }: { readonly detail: TrackerDetailState }) {
  const isOffered = useAssistantAbilities() !== null;
  // A ref changes at once, without waiting for a render, so a quick second press already sees it.
  const isAsking = useRef(false);

  async function ask({ currentTarget }: MouseEvent<HTMLElement>) {
    // Nothing covers the button while the rest is fetched: a second press is ignored.
    if (isAsking.current) return;
    isAsking.current = true;
    try {
      const { askAboutTracker } = await import('../ai/ask_about_tracker.tsx');
      await askAboutTracker(detail.props.services, detail, currentTarget);
    } finally {
      // Runs after a failed import or question too; otherwise the button would stay dead until it
      // is mounted anew.
      isAsking.current = false;
    }
  }

  return (
    isOffered && (
      <Hint title="Corvi助手">
        <Fab size="small" className={styles.button ?? ''} onClick={ask}>
          <AutoAwesomeRounded />
        </Fab>
      </Hint>
    )
  );
}
