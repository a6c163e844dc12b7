import type { ClockTime } from '../../../base/time/clock_time.ts';
import type { Presenter } from '../../dialogs/presenter.ts';
import type { Anchor } from '../../menus/menu_place.ts';
import { TimeDialPicker } from './time_dial_picker.tsx';

/**
 * Asks for a time of day on a dial, on which it can also be typed: 930. On a wide window it opens at the control that is
 * given. Null when the user turns away.
 */
export function showTimeDialPicker(
  presenter: Presenter,
  initialTime: ClockTime,
  anchor?: Anchor,
): Promise<ClockTime | null> {
  return presenter.showAdaptiveFormSheet<ClockTime>(
    '选择时间',
    close => <TimeDialPicker initialTime={initialTime} close={close} />,
    { maxWidth: 320, anchor, isTitleHidden: true },
  );
}
