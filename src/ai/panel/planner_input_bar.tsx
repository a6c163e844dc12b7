import ArrowUpwardRounded from '@mui/icons-material/ArrowUpwardRounded';
import StopRounded from '@mui/icons-material/StopRounded';
import type { RefObject } from 'react';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './planner_input_bar.module.css';

interface PlannerInputBarProps {
  readonly field: RefObject<HTMLTextAreaElement | null>;
  readonly text: string;
  readonly onChange: (text: string) => void;
  readonly busy: boolean;
  readonly onSubmit: () => void;
  readonly onStop: () => void;
}

/** Enter begins a new line: nothing is sent by accident. */
export function PlannerInputBar({ field, text, onChange, busy, onSubmit, onStop }: PlannerInputBarProps) {
  return (
    <div className={styles.bar}>
      <textarea
        ref={field}
        rows={1}
        value={text}
        placeholder="输入任何问题"
        aria-label="输入任何问题"
        className={styles.field}
        onChange={event => onChange(event.target.value)}
      />
      {(busy || text.trim() !== '') && (
        // One button, which keeps the focus.
        <CvAppBarActionButton
          icon={busy ? <StopRounded /> : <ArrowUpwardRounded />}
          tooltip={busy ? '停止' : '发送'}
          size={44}
          iconSize={22}
          className={styles.send}
          onClick={event => {
            // The second press of a double one would stop what the first has asked.
            if (event.detail < 2) (busy ? onStop : onSubmit)();
          }}
        />
      )}
    </div>
  );
}
