import type { CSSProperties, ReactNode } from 'react';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { themePicture } from '../../ui_common/look/pictures/theme_pictures.tsx';
import { findCoverPreset } from './cover_presets.ts';
import styles from './special_day_cover.module.css';

interface SpecialDayCoverProps {
  readonly cover: Pick<SpecialDateData, 'type' | 'coverPresetKey'>;
  /** The colour of the gradient behind the picture, which is also seen without one. */
  readonly color: string;
  /** What stands on the picture, in white. */
  readonly children?: ReactNode;
}

/** The picture of a special day, darkened so that white text can be read on it. */
export function SpecialDayCover({ cover, color, children }: SpecialDayCoverProps) {
  const preset = findCoverPreset(cover.type, cover.coverPresetKey);
  return (
    <div className={styles.cover} style={{ '--cover-accent': color } as CSSProperties}>
      {preset && (
        <>
          <img
            src={themePicture(preset.picture, 'landscape')}
            // The small picture is there at once, and is seen until the large one has come.
            style={{
              objectPosition: preset.alignment,
              background: `${preset.alignment} / cover url(${themePicture(preset.picture, 'small')})`,
            }}
            alt=""
            loading="lazy"
            decoding="async"
          />
          <span
            className={styles.shade}
            style={{
              background: `linear-gradient(135deg, rgb(${preset.tint} / ${preset.shade + 0.16}), rgb(0 0 0 / ${preset.shade}))`,
            }}
          />
        </>
      )}
      <div className={styles.content}>{children}</div>
    </div>
  );
}
