/*
 * Offers colour presets and image themes as tiles, both through ChoiceTiles, which deals in keys,
 * colours and contents. ColorPresetTiles hands the chosen key to its caller, while ImageThemeTiles
 * carries out the choice itself with chooseImageTheme. A pointer that enters an image tile starts
 * the loading of the theme's larger form, so that the picture may be ready by the time the tile is
 * pressed.
 */
import { type CSSProperties, useContext, useState } from 'react';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor, withOpacity } from '../../ui_common/look/color.ts';
import { colorPresetOf, colorPresets } from '../../ui_common/look/color_presets.ts';
import { contrastingColor, shadeUntilContrast } from '../../ui_common/look/contrast.ts';
import type { AppPalette } from '../../ui_common/look/palette.ts';
import { ImageTheme, imageThemes } from '../../ui_common/look/pictures/image_themes.ts';
import { themePicture } from '../../ui_common/look/pictures/theme_pictures.tsx';
import { usePictureForm } from '../../ui_common/look/pictures/window_picture.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AppMiniature } from './app_miniature.tsx';
import { chooseImageTheme } from './appearance_choices.ts';
import { ChoiceTiles, ChosenMark } from './choice_tiles.tsx';
import styles from './theme_tiles.module.css';

interface ColorPresetTilesProps {
  /** Key of the chosen colour. Null while an image theme has the colours. */
  readonly value: string | null;
  readonly onChange: (key: string) => void;
}

export function ColorPresetTiles({ value, onChange }: ColorPresetTilesProps) {
  const { brightness } = usePalette();
  // The computed key takes the light or the dark palette of each preset, whichever matches the app
  // now, so the tiles change along with the mode.
  const tiles = colorPresets.map(({ key, label, [brightness]: palette }) => {
    // An accent can be too weak for text, so the name gets a shade of it with more contrast. Frame
    // and mark keep the accent itself.
    const nameColor = cssColor(shadeUntilContrast(palette.accent, contrastingColor(palette)));
    return {
      key,
      color: palette.accent,
      content: (
        <span className={styles.preset} style={{ '--name': nameColor } as CSSProperties}>
          <AppMiniature palette={palette} />
          {label}
          <ChosenMark />
        </span>
      ),
    };
  });
  return (
    <ChoiceTiles
      label="颜色主题"
      className={styles.presets}
      value={value}
      tiles={tiles}
      onChange={onChange}
    />
  );
}

export function ImageThemeTiles({ value }: { readonly value: string }) {
  const services = useContext(ServicesContext);
  const form = usePictureForm();
  // Pictures that were read ahead. They are kept while the page is open, so that none is read twice.
  const [pictures] = useState(() => new Map<string, HTMLImageElement>());
  const readAhead = (address: string) => {
    if (pictures.has(address)) return;
    const picture = new Image();
    picture.src = address;
    // Stored before decoding has finished, so a pointer that comes back meanwhile starts no second
    // load. A picture that failed stays in the map as well and is not tried again while the page
    // is open.
    pictures.set(address, picture);
    // Reading ahead is a mere head start, so a failure may pass in silence. Without the handler it
    // would surface as an unhandled rejection.
    picture.decode().catch(() => {});
  };
  return (
    <div className={styles.room}>
      <ChoiceTiles
        label="图片主题"
        className={styles.images}
        value={value}
        tiles={imageThemes.map(theme => ({
          key: theme.key,
          color: paletteOf(theme).accent,
          content: <ImageTile theme={theme} onApproached={() => readAhead(themePicture(theme.key, form))} />,
        }))}
        onChange={key => {
          // ChoiceTiles returns just the key, but chooseImageTheme also needs the colour and
          // brightness of the theme. A key without a theme changes nothing.
          const theme = ImageTheme.byKey(key);
          if (theme) chooseImageTheme(services, theme);
        }}
      />
    </div>
  );
}

interface ImageTileProps {
  readonly theme: ImageTheme;
  /** Called when a pointer comes near, which may press next. */
  readonly onApproached: () => void;
}

function ImageTile({ theme, onApproached }: ImageTileProps) {
  const { key, name, tagline, background, baseOpacity } = theme;
  // The veil gets 0.36 of the base opacity: 0.5 becomes 0.18. The text colour comes from the
  // palette of the tile's theme and not from the app's, since the text belongs to that theme's
  // picture.
  const look = {
    '--ground': cssColor(background),
    '--veil': cssColor(withOpacity(background, baseOpacity * 0.36)),
    color: cssColor(paletteOf(theme).onSurface),
  } as CSSProperties;
  return (
    <span className={styles.image} style={look} onPointerEnter={onApproached}>
      <img src={themePicture(key, 'small')} alt="" decoding="async" />
      <span className={styles.texts}>
        <strong>{name}</strong>
        <small>{tagline}</small>
      </span>
      <ChosenMark />
    </span>
  );
}

/**
 * An image theme holds no palette but names a preset and a brightness. A dark theme's tile
 * therefore has dark colours even while the app is light.
 */
function paletteOf({ colorPresetKey, brightness }: ImageTheme): AppPalette {
  return colorPresetOf(colorPresetKey)[brightness];
}
