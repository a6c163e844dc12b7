/*
 * Draws a row of radio buttons for the cover of a special day: no picture first, then the presets
 * of its kind. The choice is held by the owner: `value` marks a cover, a click passes its key to
 * `onChange`, and the mark moves when the new value comes back.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import { type CSSProperties, useId } from 'react';
import type { SpecialEventType } from '../../app_state/enumerations.ts';
import { FieldPart } from '../../form_parts/fields/field_part.tsx';
import { themePicture } from '../../ui_common/look/pictures/theme_pictures.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import styles from './cover_chooser.module.css';
import { type CoverPreset, coverPresetsOf, noCoverKey } from './cover_presets.ts';

interface CoverChooserProps {
  readonly kind: SpecialEventType;
  /** The colour of the kind. */
  readonly color: string;
  /**
   * Has to be the key of one of the choices, or none is marked. `shownCoverKey` makes such a key
   * from a stored one.
   */
  readonly value: string;
  readonly onChange: (key: string) => void;
}

/** Lets the user choose a picture for the detail page of a special day, or none. */
export function CoverChooser({ kind, color, value, onChange }: CoverChooserProps) {
  // Radio buttons of one name exclude each other, so each chooser on a page needs its own.
  const group = useId();
  const choices: readonly (CoverPreset | null)[] = [null, ...coverPresetsOf(kind)];
  return (
    <FieldPart icon={<ImageOutlined />} label="详情封面">
      <ScrollEdgeRow>
        <div
          role="radiogroup"
          aria-label="详情封面"
          className={styles.covers}
          style={{ '--cover-accent': color } as CSSProperties}
        >
          {choices.map(preset => {
            // The null choice gets `noCoverKey`, so `onChange` hands out a string for it too.
            const { key, name } = preset ?? { key: noCoverKey, name: '简洁' };
            return (
              <label key={key} className={styles.cover}>
                <input type="radio" name={group} checked={key === value} onChange={() => onChange(key)} />
                {preset && <Picture {...preset} />}
                <span className={styles.name}>{name}</span>
                {key === value && <CheckRounded className={styles.mark} />}
              </label>
            );
          })}
        </div>
      </ScrollEdgeRow>
    </FieldPart>
  );
}

function Picture({ picture, alignment }: CoverPreset) {
  return (
    <img
      src={themePicture(picture, 'small')}
      style={{ objectPosition: alignment }}
      alt=""
      loading="lazy"
      decoding="async"
    />
  );
}
