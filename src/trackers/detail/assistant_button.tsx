import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import Fab from '@mui/material/Fab';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import styles from './assistant_button.module.css';
import type { TrackerDetailState } from './tracker_detail.ts';

/** What Corvi助手 makes of the records. */
export function AssistantButton({ detail }: { readonly detail: TrackerDetailState }) {
  const isOffered = useAssistantAbilities() !== null;
  return (
    isOffered && (
      <Hint title="Corvi助手">
        <Fab
          size="small"
          className={styles.button ?? ''}
          onClick={async ({ currentTarget }) => {
            const { askAboutTracker } = await import('../ai/ask_about_tracker.tsx');
            await askAboutTracker(detail.props.services, detail, currentTarget);
          }}
        >
          <AutoAwesomeRounded />
        </Fab>
      </Hint>
    )
  );
}
