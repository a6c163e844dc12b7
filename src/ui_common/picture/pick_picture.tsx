import PhotoCameraRounded from '@mui/icons-material/PhotoCameraRounded';
import PhotoLibraryRounded from '@mui/icons-material/PhotoLibraryRounded';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { PickedFile } from '../../platform/files.ts';
import { presenterKey } from '../dialogs/presenter.ts';
import { ActionSheet } from '../menus/action_sheet.tsx';

const sources = [
  { label: '从相册选择', icon: PhotoLibraryRounded, value: 'library' },
  { label: '拍照', icon: PhotoCameraRounded, value: 'camera' },
] as const;

/**
 * Lets the user choose a picture, or take a photo. Null when the user turns away. Where there is no camera, nobody is
 * asked where the picture comes from.
 */
export async function pickPicture(services: Services): Promise<PickedFile | null> {
  const { userFiles } = services.get(deviceKey);
  const source = userFiles.canTakePhotos
    ? await services
        .get(presenterKey)
        .showAdaptiveFormSheet<(typeof sources)[number]['value']>(
          '图片',
          close => <ActionSheet entries={sources} onChoose={close} />,
          { isTitleHidden: true },
        )
    : 'library';
  if (source === null) return null;
  const [picture = null] = await userFiles.pick({ accept: ['image/*'], fromCamera: source === 'camera' });
  return picture;
}
