/*
 * Opens a dialog with one picture, whose scale is the width of its button in percent of the view.
 * Gestures, through `useZoom`, and presses set the same state, so each goes on from where the
 * other stopped.
 */
import { useCallback, useRef, useState } from 'react';
import type { PickedFile } from '../../platform/files.ts';
import type { Presenter } from '../dialogs/presenter.ts';
import { useZoom } from '../zoom/use_zoom.tsx';
import styles from './show_picture.module.css';
import { useBlobAddress } from './use_blob_address.tsx';

const largest = 2.5;

/** Shows a picture as large as the window allows. Two fingers, the wheel with Ctrl, or a press make it larger. */
export async function showPicture(presenter: Presenter, picture: PickedFile): Promise<void> {
  await presenter.showSharedDialog('图片', () => <ZoomedPicture picture={picture} />, { width: 960 });
}

function ZoomedPicture({ picture }: { readonly picture: PickedFile }) {
  const address = useBlobAddress(picture);
  const [scale, setScale] = useState(1);
  // The callback below is made once and would keep the first scale for good. It reads this ref,
  // which each render brings up to date.
  const shown = useRef(scale);
  shown.current = scale;
  const view = useZoom(
    useCallback(
      () => ({
        height: shown.current,
        // Holds the scale between 1 and 2.5: 0.4 becomes 1, and 3 becomes 2.5.
        limit: (height: number) => Math.min(Math.max(height, 1), largest),
        zoomTo: setScale,
      }),
      [],
    ),
  );
  return (
    <div ref={view} className={styles.view}>
      <button
        type="button"
        aria-label={scale > 1 ? '缩小' : '放大'}
        className={scale > 1 ? styles.large : styles.whole}
        style={{ width: `${scale * 100}%` }}
        onClick={() => setScale(scale > 1 ? 1 : largest)}
      >
        <img src={address} alt={picture.name} />
      </button>
    </div>
  );
}
