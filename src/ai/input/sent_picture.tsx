import CircularProgress from '@mui/material/CircularProgress';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { PictureThumbnail } from '../../ui_common/picture/picture_thumbnail.tsx';
import { showPicture } from '../../ui_common/picture/show_picture.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { ContentOf } from '../conversation/messages.ts';
import styles from './sent_picture.module.css';

interface SentPictureProps {
  readonly content: ContentOf<'image'>;
  readonly isRead: boolean;
}

export function SentPicture({ content: { picture, failure }, isRead }: SentPictureProps) {
  const presenter = useService(presenterKey);
  return (
    <>
      <div className={styles.row}>
        {!isRead && <CircularProgress size={18} aria-label="正在识别" />}
        <button
          type="button"
          aria-label="查看图片"
          className={styles.picture}
          onClick={() => void showPicture(presenter, picture)}
        >
          <PictureThumbnail picture={picture} />
        </button>
      </div>
      {isRead && failure && <p className={styles.failure}>{failure}</p>}
    </>
  );
}
