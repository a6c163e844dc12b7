import CloseRounded from '@mui/icons-material/CloseRounded';
import type { PickedFile } from '../../platform/files.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { PictureThumbnail } from '../../ui_common/picture/picture_thumbnail.tsx';
import { showPicture } from '../../ui_common/picture/show_picture.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './attachment_strip.module.css';

interface AttachmentStripProps {
  readonly pictures: readonly PickedFile[];
  readonly onRemove: (picture: PickedFile) => void;
}

/** The pictures that go along with the next question. */
export function AttachmentStrip({ pictures, onRemove }: AttachmentStripProps) {
  return (
    <div className={styles.strip}>
      <ScrollEdgeRow>
        <ul>
          {pictures.map((picture, index) => (
            // The same file may be there twice.
            // biome-ignore lint/suspicious/noArrayIndexKey: see above.
            <AttachmentChip key={index} picture={picture} onRemove={() => onRemove(picture)} />
          ))}
        </ul>
      </ScrollEdgeRow>
    </div>
  );
}

function AttachmentChip({
  picture,
  onRemove,
}: {
  readonly picture: PickedFile;
  readonly onRemove: () => void;
}) {
  const presenter = useService(presenterKey);
  return (
    <li className={styles.chip}>
      <button type="button" onClick={() => void showPicture(presenter, picture)}>
        <PictureThumbnail picture={picture} />
        已选图片
      </button>
      <button type="button" aria-label="移除图片" onClick={onRemove}>
        <CloseRounded />
      </button>
    </li>
  );
}
