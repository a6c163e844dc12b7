import Button from '@mui/material/Button';
import RadioGroup from '@mui/material/RadioGroup';
import { useState } from 'react';
import { ColorSwatchDot } from '../../ui_common/colors/color_swatch_dot.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { Color } from '../../ui_common/look/color.ts';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import styles from './place_chooser.module.css';

interface PlaceGroup {
  readonly title: string;
  /** Calendars or lists. */
  readonly places: readonly { readonly id: string; readonly name: string; readonly color: Color }[];
}

interface PlaceChooserOptions {
  readonly title: string;
  readonly groups: readonly PlaceGroup[];
  /** Id of the place where the item is; empty for several that are in different places. */
  readonly current: string;
}

/** Asks where an item is to go. Null when the user turned away or left it where it is. */
export async function showPlaceChooser(
  presenter: Presenter,
  { title, groups, current }: PlaceChooserOptions,
): Promise<string | null> {
  const chosen = await presenter.showAdaptiveFormSheet<string>(
    title,
    close => <PlaceChooser {...{ title, groups, current, close }} />,
    { maxWidth: 360 },
  );
  return chosen === current ? null : chosen;
}

interface PlaceChooserProps extends PlaceChooserOptions {
  readonly close: Close<string>;
}

function PlaceChooser({ title, groups, current, close }: PlaceChooserProps) {
  const [chosen, setChosen] = useState(current);
  return (
    <>
      <RadioGroup aria-label={title} className={styles.places}>
        {groups.map(group => (
          <div key={group.title}>
            {groups.length > 1 && <p className={styles.group}>{group.title}</p>}
            {group.places.map(({ id, name, color }) => (
              <RadioRow
                key={id}
                title={
                  <span className={styles.name}>
                    <ColorSwatchDot color={color} />
                    {name}
                  </span>
                }
                markPosition="trailing"
                selected={id === chosen}
                onChange={() => setChosen(id)}
              />
            ))}
          </div>
        ))}
      </RadioGroup>
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button variant="contained" disabled={chosen === ''} onClick={() => close(chosen)}>
          确定
        </Button>
      </DialogButtons>
    </>
  );
}
