/*
 * Gets one picture of a timetable from the user in up to two steps: a sheet asks for camera or
 * album, then the device's own picker opens. The answer of the sheet is passed on as fromCamera,
 * and either step can end with null.
 */
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import PhotoLibraryOutlined from '@mui/icons-material/PhotoLibraryOutlined';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { PickedFile } from '../../platform/files.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ActionCard } from '../lessons/action_card.tsx';
import styles from './pick_timetable_picture.module.css';

/**
 * Lets the user choose or take a picture. Null when they turn away. Where there is no camera, nobody is asked where the
 * picture comes from.
 */
export async function pickTimetablePicture(services: Services): Promise<PickedFile | null> {
  const { userFiles } = services.get(deviceKey);
  // Has three outcomes: false without asking where no photos can be taken, true or false from a
  // card, and null when the sheet is closed.
  const fromCamera =
    userFiles.canTakePhotos &&
    (await services
      .get(presenterKey)
      .showAdaptiveFormSheet<boolean>('识别课表', close => <PictureSources onChoose={close} />, {
        maxWidth: 440,
      }));
  // Compares with null on purpose: false is a real answer and means the album.
  if (fromCamera === null) return null;
  // An empty list gives undefined, which the default turns into null.
  const [picture = null] = await userFiles.pick({ accept: ['image/*'], fromCamera });
  return picture;
}

/**
 * onChoose is the sheet's own close, so one press both answers and closes it.
 */
function PictureSources({ onChoose }: { readonly onChoose: (fromCamera: boolean) => void }) {
  return (
    <div className={styles.sources}>
      <p>拍摄纸质课表，或选择课表截图</p>
      <ActionCard
        icon={PhotoCameraOutlined}
        title="拍照识别"
        subtitle="拍摄完整、平整的课程表"
        onClick={() => onChoose(true)}
      />
      <ActionCard
        icon={PhotoLibraryOutlined}
        title="从相册选择"
        subtitle="识别已有课表照片或截图"
        onClick={() => onChoose(false)}
      />
    </div>
  );
}
