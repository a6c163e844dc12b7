/*
 * Asks for an hour and a minute on two wheels in a sheet. While the wheels turn, the chosen time
 * lives in the state of the component, and the caller hears nothing of it. Confirming passes a new
 * `ClockTime` to `close`, cancelling passes null.
 */
import { useState } from 'react';
import { ClockTime } from '../../../base/time/clock_time.ts';
import type { Close, Presenter } from '../../dialogs/presenter.ts';
import { WheelColumn } from '../wheels/wheel_column.tsx';
import { WheelPanel } from '../wheels/wheel_panel.tsx';

interface HourMinuteWheelSheetProps {
  readonly initialTime: ClockTime;
  readonly close: Close<ClockTime>;
}

/**
 * The texts are in the order of their numbers, so the place that a wheel reports is itself the
 * hour or minute: place 7 is '7'. A list with gaps or another start would need a conversion in
 * `onChange`.
 */
const numbers = (count: number) => Array.from({ length: count }, (_, number) => String(number));
const hours = numbers(24);
const minutes = numbers(60);

function HourMinuteWheelSheet({ initialTime, close }: HourMinuteWheelSheetProps) {
  const [{ hour, minute }, setTime] = useState(initialTime);
  return (
    <WheelPanel onConfirm={() => close(new ClockTime(hour, minute))} onCancel={() => close(null)}>
      <WheelColumn
        label="时"
        isLabelShown
        options={hours}
        value={hour}
        onChange={next => setTime(new ClockTime(next, minute))}
      />
      <WheelColumn
        label="分"
        isLabelShown
        options={minutes}
        value={minute}
        onChange={next => setTime(new ClockTime(hour, next))}
      />
    </WheelPanel>
  );
}

/** Asks for a time of day on two wheels. Null when the user turns away. */
export function showHourMinuteWheelSheet(
  presenter: Presenter,
  initialTime: ClockTime,
): Promise<ClockTime | null> {
  return presenter.showAdaptiveFormSheet<ClockTime>(
    '选择时间',
    close => <HourMinuteWheelSheet initialTime={initialTime} close={close} />,
    { maxWidth: 342, isTitleHidden: true },
  );
}
