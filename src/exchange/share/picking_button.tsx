/*
 * Offers the two ways out of picking: one button gives it up, the other goes on to sharing. Both
 * leave the work to the sharer, and the label follows the number of items in its basket.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import ShareOutlined from '@mui/icons-material/ShareOutlined';
import Fab from '@mui/material/Fab';
import { useEndOnBack } from '../../ui_common/dialogs/use_end_on_back.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { eventSharerKey } from './event_sharer.ts';
import styles from './picking_button.module.css';

interface PickingButtonProps {
  readonly className: string | undefined;
  readonly size: 'medium' | 'large';
}

/** Floats over the calendar, in the place of 新建, while the user picks what to share. */
export function PickingButton({ className = '', size }: PickingButtonProps) {
  const sharer = useService(eventSharerKey);
  // Empties the basket as well as ending the picking, whether it comes from the small button or
  // from `useEndOnBack`.
  const cancel = () => sharer.cancelSelection('calendar_selection_mode');
  useEndOnBack(usePhoneLayout(), cancel);
  // The basket stays the same object while its content changes, so the count is read through the
  // notifier to have the button redrawn. At 0 the share button is disabled, so from here
  // `shareBasket` is not called with an empty basket.
  const count = useNotifier(sharer.basket, () => sharer.basket.count);
  return (
    <div className={`${className} ${styles.buttons}`}>
      <Hint title="取消分享选择">
        <Fab size="small" className={styles.cancel ?? ''} aria-label="取消分享选择" onClick={cancel}>
          <CloseRounded />
        </Fab>
      </Hint>
      <Fab
        variant="extended"
        color="primary"
        size={size}
        className={styles.share ?? ''}
        disabled={count === 0}
        onClick={() => sharer.shareBasket()}
      >
        <ShareOutlined />
        {count === 0 ? '选择后分享' : `分享 ${count} 个`}
      </Fab>
    </div>
  );
}
