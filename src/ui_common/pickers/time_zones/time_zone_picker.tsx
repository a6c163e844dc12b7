/*
 * Draws a searchable list of time zones around a `TimeZonePickerState`, which holds the query, the
 * matches and the keyboard's row. Typing goes to `find`, arrow keys to `step` and Enter to
 * `submit`, while a click on a row chooses it directly. The focus can stay in the search field
 * throughout: the active row is only pointed at by its id.
 */
import CloseRounded from '@mui/icons-material/CloseRounded';
import ScheduleRounded from '@mui/icons-material/ScheduleRounded';
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import { type KeyboardEvent, useId, useRef, useState } from 'react';
import { deviceKey } from '../../../app_state/device_services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { timeZoneHelperKey } from '../../../calendar_core/time/time_zone_helper.ts';
import { EmptyState } from '../../cards/empty_state.tsx';
import { isEnter } from '../../keyboard/enter_key.ts';
import { CvAppBarActionButton } from '../../rows/cv_app_bar_action_button.tsx';
import { useService } from '../../state/services_context.tsx';
import { useViewState } from '../../state/use_view_state.tsx';
import { SearchField } from '../search_field.tsx';
import styles from './time_zone_picker.module.css';
import { type TimeZoneOptions, TimeZonePickerState } from './time_zone_picker.ts';
import { ZoneList } from './zone_list.tsx';

export interface TimeZonePickerProps extends TimeZoneOptions {
  /**
   * Also labels the list for screen readers, so it is needed even without a header.
   */
  readonly title: string;
  /** The moment whose offsets are shown; now without it. */
  readonly referenceTime?: DateTime | undefined;
  /**
   * `place` is given only when the trimmed search text equals a place of the chosen zone, as 西雅图
   * does for America/Los_Angeles.
   */
  readonly onChange: (zone: string, place?: string) => void;
  /** Closes the picker. With this it has a header, in which the title stands. */
  readonly onClose?: (() => void) | undefined;
  readonly autoFocus?: boolean | undefined;
}

const steps: Readonly<Record<string, 1 | -1>> = { ArrowDown: 1, ArrowUp: -1 };

/** All time zones with a search. Fills its parent, which needs a height. */
export function TimeZonePicker({
  title,
  referenceTime,
  onClose,
  autoFocus,
  ...options
}: TimeZonePickerProps) {
  const { clock } = useService(deviceKey);
  const timeZones = useService(timeZoneHelperKey);
  const listZones = () => timeZones.availableZoneNames();
  // Taken once, at the first render. The state caches what it works out for a zone by id alone, so
  // an instant that moved on would mix offsets of different moments; a later `referenceTime` has
  // no effect while the picker is mounted.
  const [instant] = useState(() => (referenceTime ?? clock.now).toUtc());
  const picker = useViewState(TimeZonePickerState, { ...options, referenceTime: instant, listZones });
  const panel = useRef<HTMLDivElement>(null);
  // Shared by the field, the list and its rows: row 3 has this id followed by "-3", which is what
  // `aria-activedescendant` names. `ZoneList` must build its ids the same way.
  const listId = useId();
  const { query, matches, active } = picker;

  function press(event: KeyboardEvent): void {
    const step = steps[event.key];
    // While an input method is composing, the arrow keys belong to its list of candidates.
    if (step !== undefined && !event.nativeEvent.isComposing) picker.step(step);
    else if (isEnter(event)) picker.submit();
    else return;
    // Reached only for keys handled above: arrows then leave the text cursor alone and Enter does
    // not submit a surrounding form. Other keys have returned and type as usual.
    event.preventDefault();
  }

  return (
    <div ref={panel} className={styles.picker}>
      {onClose && (
        <header className={styles.header}>
          <h2>{title}</h2>
          <CvAppBarActionButton icon={<CloseRounded />} tooltip="关闭时区选择" onClick={onClose} />
        </header>
      )}
      <SearchField
        hint="搜索城市、时区或 UTC 偏移"
        value={query}
        onChange={text => picker.find(text)}
        clearTooltip="清除时区搜索"
        autoFocus={autoFocus}
        inputProps={{
          role: 'combobox',
          'aria-expanded': true,
          'aria-controls': listId,
          'aria-activedescendant': active < 0 ? undefined : `${listId}-${active}`,
          onKeyDown: press,
        }}
      />
      {matches.length > 0 ? (
        // Another search begins at its first result.
        <ZoneList key={query} id={listId} label={title} picker={picker} />
      ) : (
        <div id={listId} role="status" className={styles.empty}>
          <EmptyState icon={SearchOffRounded} text={picker.emptyText} />
        </div>
      )}
      <footer className={styles.footer}>
        <ScheduleRounded />
        夏令时自动调整
        <span role="status">{matches.length} 个时区</span>
      </footer>
    </div>
  );
}
