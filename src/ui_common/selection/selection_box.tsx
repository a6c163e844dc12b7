import CheckRounded from '@mui/icons-material/CheckRounded';
import styles from './selection_box.module.css';

interface SelectionBoxProps {
  readonly isSelected: boolean;
  readonly className?: string | undefined;
}

/** Shows whether a row is chosen, while several can be. The row itself takes the press. */
export function SelectionBox({ isSelected, className = '' }: SelectionBoxProps) {
  return (
    <span className={`${styles.box} ${className}`} data-selected={isSelected}>
      {isSelected && <CheckRounded />}
    </span>
  );
}
