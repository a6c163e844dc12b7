import Button, { type ButtonProps } from '@mui/material/Button';
import styles from './save_button.module.css';

interface SaveButtonProps extends ButtonProps {
  readonly saving: boolean;
}

/**
 * The button that stores what is in a form. It stands at the end of the last line, and says 保存 unless there is more to
 * say.
 */
export function SaveButton({ saving, className = '', children = '保存', ...button }: SaveButtonProps) {
  return (
    <Button
      variant="contained"
      {...button}
      // `disabled` would take the focus away, which is still needed if saving fails.
      aria-disabled={saving}
      className={`${className} ${saving ? styles.busy : ''}`}
    >
      {children}
    </Button>
  );
}
