import type { ImageThemeKey } from '../../../app_state/settings/image_theme_keys.ts';

const files = import.meta.glob<string>('../../../../assets/images/themes/**/*.webp', {
  eager: true,
  query: '?url&no-inline',
  import: 'default',
});
const addresses = new Map(
  Object.entries(files).map(([path, address]) => [path.split('/themes/')[1], address]),
);

/**
 * The forms of a theme's picture. `small` is the landscape, 480 pixels wide, for choosers and until the large one is
 * there.
 */
export type PictureForm = 'landscape' | 'portrait' | 'small';

/** The picture of an image theme, which is also a cover of special days. It is fetched only where it is shown. */
export function themePicture(key: ImageThemeKey, form: PictureForm): string {
  const address = addresses.get(`${form}/${key.replaceAll('_', '-')}.webp`);
  if (address === undefined) throw new Error(`${key} has no picture`);
  return address;
}
