import type { Presenter } from '../../dialogs/presenter.ts';
import { useCompactScreen } from '../../look/use_screen.tsx';
import styles from './show_time_zone_picker.module.css';
import { TimeZonePicker, type TimeZonePickerProps } from './time_zone_picker.tsx';

type ShownTimeZoneOptions = Omit<TimeZonePickerProps, 'onChange' | 'onClose' | 'autoFocus'>;

/** Asks for a time zone and gives its id, null when the user turns away. */
export function showTimeZonePicker(
  presenter: Presenter,
  options: ShownTimeZoneOptions,
): Promise<string | null> {
  return presenter.showAdaptiveFormSheet<string>(
    options.title,
    close => <ShownTimeZonePicker {...options} onChange={close} onClose={() => close(null)} />,
    { maxWidth: 420, isTitleHidden: true },
  );
}

function ShownTimeZonePicker(props: TimeZonePickerProps) {
  // On a phone the keyboard would cover half of the list.
  const isCompact = useCompactScreen();
  return (
    <div className={styles.shown}>
      <TimeZonePicker {...props} autoFocus={!isCompact} />
    </div>
  );
}
