import SvgIcon from '@mui/material/SvgIcon';
import { deviceKey } from '../../../app_state/device_services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { deviceTimeZone } from '../../../base/time/device_zone.ts';
import {
  endTimezoneOf,
  pickEndTimezoneDefinition,
  type ZonedSpan,
} from '../../../calendar_core/recurrence/repeating_item.ts';
import { zonedWallTimeToUtc } from '../../../calendar_core/time/zone_conversion.ts';
import { presenterKey } from '../../dialogs/presenter.ts';
import { Hint } from '../../hints/hint.tsx';
import { SettingsRow } from '../../rows/settings_row.tsx';
import { useService } from '../../state/services_context.tsx';
import { changeEndZone, changeOnlyZone, changeStartZone, type ZonedTimes } from './change_zones.ts';
import { showTimeZonePicker } from './show_time_zone_picker.tsx';
import { zoneLabel, zoneOffsetText } from './zone_labels.ts';

interface ZoneRowsProps {
  readonly value: ZonedSpan;
  /** Called with the new zones and with the times in them, which stay the same moments. */
  readonly onChange: (times: ZonedTimes) => void;
  /** Whether the item is one moment, not a span. */
  readonly hasOneTime?: boolean;
}

/** The rows for the zones in which an item begins and ends. Another zone leaves the item where it is in time. */
export function ZoneRows({ value: span, onChange, hasOneTime = false }: ZoneRowsProps) {
  const { start, startTimezone, startTimezoneDefinition, end } = span;
  const changeStart = hasOneTime ? changeOnlyZone : changeStartZone;
  return (
    <>
      <ZoneRow
        label={hasOneTime ? '时间时区' : '开始时区'}
        time={start}
        zone={startTimezone}
        definition={startTimezoneDefinition}
        onChange={zone => onChange(changeStart(span, zone))}
      />
      {!hasOneTime && (
        <ZoneRow
          label="结束时区"
          time={end}
          zone={endTimezoneOf(span)}
          definition={pickEndTimezoneDefinition(span)}
          onChange={zone => onChange(changeEndZone(span, zone))}
        />
      )}
    </>
  );
}

interface ZoneRowProps {
  readonly label: string;
  readonly time: DateTime | null;
  readonly zone: string | null;
  readonly definition: string | null;
  readonly onChange: (zone: string) => void;
}

function ZoneRow({ label, time, zone, definition, onChange }: ZoneRowProps) {
  const presenter = useService(presenterKey);
  const { clock } = useService(deviceKey);
  const id = zone || deviceTimeZone().name;
  const moment = time ?? clock.now;
  const text = zoneLabel(id, moment, { definition });

  async function pick(): Promise<void> {
    const picked = await showTimeZonePicker(presenter, {
      title: `选择${label}`,
      value: id,
      currentOffsetText: zoneOffsetText(id, moment, definition),
      referenceTime: zonedWallTimeToUtc(moment, id, definition),
    });
    if (picked !== null) onChange(picked);
  }

  const trailing = (
    <Hint title={text === id ? id : `${text} · ${id}`}>
      <span>{text}</span>
    </Hint>
  );
  // An empty icon puts the text in line with that of the row above, to which this one belongs.
  return <SettingsRow fieldIcon={<SvgIcon />} title={label} trailing={trailing} onClick={pick} />;
}
