/*
 * Shows a form with a preview, a colour palette and groups of icons. The choice lives in local
 * state, so preview and accent colour follow at once while nothing is stored until saving. `save`
 * hands both values to `onSave` and closes the dialog only if that succeeds.
 */
import Button from '@mui/material/Button';
import useMediaQuery from '@mui/material/useMediaQuery';
import { type CSSProperties, useId, useState } from 'react';
import { ColorPaletteRow } from '../../ui_common/colors/color_palette_row.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { StickyFoot } from '../../ui_common/dialogs/sticky_foot.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import styles from './tracker_appearance_dialog.module.css';
import { trackerColor, trackerColors } from './tracker_color.ts';
import { type TrackerIconGroup, trackerIconGroups } from './tracker_icons.tsx';
import { TrackerIconTile } from './tracker_item_icon.tsx';
import type { TrackerLook } from './tracker_look.ts';

interface TrackerAppearanceDialogProps {
  readonly look: TrackerLook;
  /** Stores the choice. Fails when that is not possible, which the user has been told then. */
  readonly onSave: (look: TrackerLook) => Promise<void>;
  readonly onClose: () => void;
}

/** Lets the user choose icon and colour of an item. */
export function TrackerAppearanceDialog({ look, onSave, onClose }: TrackerAppearanceDialogProps) {
  // `look` gives only the starting values. If the prop changes while the dialog is open, the
  // user's choice stays.
  const [iconCodePoint, setIconCodePoint] = useState(look.iconCodePoint);
  const [colorValue, setColorValue] = useState(look.colorValue);
  const [isSaving, setIsSaving] = useState(false);
  // With `noSsr` the query is answered on the first render already, so the preview does not change
  // its size just after opening.
  const isLow = useMediaQuery('(height < 480px)', { noSsr: true });
  useKeepOpen(isSaving);

  async function save() {
    // A second call while the first is still running must not store twice.
    if (isSaving) return;
    setIsSaving(true);
    try {
      await onSave({ iconCodePoint, colorValue });
      // `isSaving` is left true on success, as the dialog is going away. That keeps the buttons
      // from being pressed again meanwhile.
      onClose();
    } catch (error) {
      // The error is only logged, since `onSave` has told the user by then. The dialog stays open
      // with the choice intact, and resetting the flag allows another try.
      console.error('[TrackerAppearanceDialog]', error);
      setIsSaving(false);
    }
  }

  // `--chosen` hands the colour to the style sheet. A `colorValue` of 0 becomes grey in
  // `trackerColor`, so there is a valid colour even for items without one.
  return (
    <div style={{ '--chosen': cssColor(trackerColor(colorValue)) } as CSSProperties}>
      <div className={styles.preview}>
        <TrackerIconTile iconCodePoint={iconCodePoint} color={colorValue} size={isLow ? 44 : 60} />
      </div>
      <h3 className={styles.heading}>颜色</h3>
      <ColorPaletteRow value={colorValue} onChange={setColorValue} colors={trackerColors} isFixed />
      <h3 className={styles.heading}>图标</h3>
      {trackerIconGroups.map(group => (
        <IconGroup key={group.title} group={group} value={iconCodePoint} onChange={setIconCodePoint} />
      ))}
      <StickyFoot>
        <DialogButtons>
          <Button disabled={isSaving} onClick={onClose}>
            取消
          </Button>
          <SaveButton saving={isSaving} onClick={save} />
        </DialogButtons>
      </StickyFoot>
    </div>
  );
}

interface IconGroupProps {
  readonly group: TrackerIconGroup;
  readonly value: number;
  readonly onChange: (codePoint: number) => void;
}

/**
 * Draws one group as radio buttons under a shared `name`. `useId` makes that name differ between
 * groups, so the browser treats each as a set of its own. What joins them is `value`: choosing an
 * icon in one group unchecks the icon chosen in another on the next render.
 */
function IconGroup({ group: { title, icons }, value, onChange }: IconGroupProps) {
  const name = useId();
  return (
    <fieldset className={styles.group}>
      <legend>{title}</legend>
      {icons.map(({ codePoint, Icon, label }) => (
        <label key={codePoint} title={label}>
          <input
            type="radio"
            name={name}
            aria-label={label}
            checked={codePoint === value}
            onChange={() => onChange(codePoint)}
          />
          <Icon />
        </label>
      ))}
    </fieldset>
  );
}
