import CheckRounded from '@mui/icons-material/CheckRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import Button from '@mui/material/Button';
import { deviceKey } from '../../../app_state/device_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { DialogButtons } from '../../../ui_common/dialogs/dialog_buttons.tsx';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import type { MottoCardState } from './motto_card.ts';
import { type MottoDetailProps, MottoDetailState } from './motto_detail.ts';
import styles from './show_motto_detail.module.css';

const title = '每日格言';

/** Shows the saying of the card in full. The card follows when the user goes on to others. */
export function showMottoDetail(services: Services, card: MottoCardState): void {
  const { date } = card.props;
  const { offset } = card;
  void services
    .get(presenterKey)
    .showSharedDialog(
      title,
      close => (
        <MottoDetailView
          clipboard={services.get(deviceKey).clipboard}
          date={date}
          initialOffset={offset}
          onOffsetChanged={changed => card.turnTo(date, changed)}
          onClose={() => close(null)}
        />
      ),
      { width: 440, header: () => null },
    );
}

interface MottoDetailViewProps extends MottoDetailProps {
  readonly onClose: () => void;
}

function MottoDetailView({ onClose, ...props }: MottoDetailViewProps) {
  const state = useViewState(MottoDetailState, props);
  const { text, author } = state.motto;
  const isCopied = state.copyState === 'copied';
  return (
    <>
      <header className={styles.header}>
        <h2>{title}</h2>
        <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭格言" onClick={onClose} />
      </header>
      <figure className={styles.motto} aria-live="polite">
        <blockquote>{text}</blockquote>
        <figcaption>{`—— ${author}`}</figcaption>
      </figure>
      {state.copyState === 'failed' && (
        <p role="alert" className={styles.error}>
          复制失败，请重试
        </p>
      )}
      <DialogButtons>
        <Button startIcon={<RefreshRounded />} onClick={() => state.next()}>
          换一句
        </Button>
        <Button
          variant="contained"
          startIcon={isCopied ? <CheckRounded /> : <ContentCopyRounded />}
          onClick={() => state.copy()}
        >
          {isCopied ? '已复制' : '复制格言'}
        </Button>
      </DialogButtons>
    </>
  );
}
