import AutoFixHighRounded from '@mui/icons-material/AutoFixHighRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { useState } from 'react';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import styles from './task_breakdown_button.module.css';

/** Whether tasks can be cut into steps: only with a language model. */
export function useTaskBreakdown(): boolean {
  return useAssistantAbilities()?.model ?? false;
}

interface TaskBreakdownButtonProps {
  readonly label?: string;
  /** Cuts the task into steps. Until that is done, the button only says so. */
  readonly onClick: () => Promise<void>;
}

export function TaskBreakdownButton({ label = '智能分解任务', onClick }: TaskBreakdownButtonProps) {
  const [isBusy, setIsBusy] = useState(false);

  async function run() {
    setIsBusy(true);
    await onClick().finally(() => setIsBusy(false));
  }

  return (
    <Button
      size="small"
      className={styles.button}
      disabled={isBusy}
      startIcon={isBusy ? <CircularProgress size={14} /> : <AutoFixHighRounded />}
      onClick={() => void run()}
    >
      {isBusy ? '正在分解任务...' : label}
    </Button>
  );
}
