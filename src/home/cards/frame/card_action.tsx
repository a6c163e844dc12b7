import type { ComponentProps } from 'react';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './card_frame.module.css';

/** Width of a `CardAction`, in pixels. */
export const cardActionWidth = 32;

type CardActionProps = Omit<ComponentProps<typeof CvAppBarActionButton>, 'density' | 'iconSize'>;

/** A button in the head or the corner of a card. */
export function CardAction(props: CardActionProps) {
  return <CvAppBarActionButton {...props} density="dense" iconSize={16} className={styles.action} />;
}
