import type { Cancel } from '../../../base/time/clock.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { clockText, monthDayText } from '../../../calendar_core/days/date_texts.ts';
import { dropOnDay, type GrabbedItem } from '../../../month_grid/by_hand/grabbed_item.ts';
import type { MonthPageActions, MovedTimes } from '../../../month_grid/grid/month_page_options.ts';
import type { Drop } from '../../../ui_common/drag/drag_layer.ts';
import { isAboveHours } from '../timed_tiles.ts';
import type { GridHands } from './grid_hands.ts';
import type { PlaceInGrid } from './place_in_grid.ts';
import { timesAtHour, wholeDay } from './times_by_hand.ts';

interface Target {
  readonly hands: GridHands;
  readonly place: PlaceInGrid;
  /** The time at the upper edge of what is carried. */
  readonly minute: number;
  readonly onItemMoved: NonNullable<MonthPageActions['onItemMoved']>;
}

/** Says what letting go would do: among the hours an item moves to that time, above them to that day. */
export function dropInGrid(item: GrabbedItem, { hands, place, minute, onItemMoved }: Target): Drop | null {
  const { entry } = item;
  const day = DateTime.ofEpochDay(place.day);
  const dayName = monthDayText(day);
  const show = (times: MovedTimes) => (): Cancel => {
    hands.preview.value = { entry: { ...entry, ...endOfMoved(entry, times) } };
    return () => {
      hands.preview.value = null;
    };
  };
  const dropFor = (times: MovedTimes, label: string): Drop => ({
    key: `${times.start.toIso()} ${times.allDay ?? entry.allDay}`,
    label: `移到${label}`,
    show: show(times),
    run: () => onItemMoved(entry, times),
  });

  if (place.area === 'hours') {
    const times = timesAtHour({ entry, day: item.day.epochDay }, place.day, minute);
    return times && dropFor(times, `${dayName} ${clockText(times.start)}`);
  }
  if (!isAboveHours(entry)) return dropFor(wholeDay(place.day), `${dayName}全天`);
  const showDays = ({ first, last }: { readonly first: number; readonly last: number }) =>
    show({ start: DateTime.ofEpochDay(first), end: DateTime.ofEpochDay(last), allDay: true })();
  return dropOnDay(item, day, { onItemMoved, show: showDays });
}

/** The times of a moved item with an end. If none is given, the item lasts as long as before. */
function endOfMoved({ start, end, allDay }: GrabbedItem['entry'], times: MovedTimes): Required<MovedTimes> {
  const length = (end ?? start).asWall().since(start.asWall());
  return { allDay, end: times.start.add(length), ...times };
}
