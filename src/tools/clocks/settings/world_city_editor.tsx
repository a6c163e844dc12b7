/*
 * Draws the form in which a city gets its name and time zone. The values come in through `city`,
 * and each edit goes straight to the panel state, which also saves, picks the zone and goes back.
 * The form holds no draft of its own, so a typed letter shows only once the panel hands back the
 * new name.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { deviceKey } from '../../../app_state/device_services.ts';
import { DialogButtons } from '../../../ui_common/dialogs/dialog_buttons.tsx';
import { zoneLabel } from '../../../ui_common/pickers/time_zones/zone_labels.ts';
import { SettingsRow } from '../../../ui_common/rows/settings_row.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { longestCityName } from '../world_clock_settings.ts';
import styles from './world_city_editor.module.css';
import type { WorldClockSettingsState } from './world_clock_settings_panel.ts';

interface WorldCityEditorProps {
  readonly panel: WorldClockSettingsState;
  readonly city: { readonly name: string; readonly zone: string };
}

/** The form for the name and the zone of a city. */
export function WorldCityEditor({ panel, city }: WorldCityEditorProps) {
  // The zone label is asked for at the present moment, as the offset of a zone can change with
  // daylight saving time.
  const { clock } = useService(deviceKey);
  return (
    <form
      onSubmit={event => {
        // Without this the browser would submit the form itself and reload the page. Enter and the
        // confirm button both end up here.
        event.preventDefault();
        panel.saveCity();
      }}
    >
      <TextField
        label="城市名称"
        placeholder="例如：深圳办公室"
        fullWidth
        value={city.name}
        onChange={event => panel.setName(event.target.value)}
        slotProps={{ htmlInput: { maxLength: longestCityName, enterKeyHint: 'done' } }}
      />
      <SettingsRow
        title="时区"
        trailing={zoneLabel(city.zone, clock.now.toUtc())}
        onClick={() => panel.pickZone()}
      />
      <p className={styles.note}>夏令时自动调整</p>
      <DialogButtons>
        <Button onClick={() => panel.back()}>取消</Button>
        <Button type="submit" variant="contained">
          确定
        </Button>
      </DialogButtons>
    </form>
  );
}
