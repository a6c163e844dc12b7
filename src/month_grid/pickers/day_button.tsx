/*
 * Wraps its children in a button that opens the date picker and reports the day picked there. The
 * button keeps no day of its own: `day` is where the picker starts, and the parent has to pass the
 * new one.
 */
import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { showDatePickerForStyle } from './show_date_picker_for_style.tsx';

interface DayButtonProps {
  readonly day: DateTime;
  readonly onChange: (day: DateTime) => void;
  readonly className: string | undefined;
  readonly children: ReactNode;
}

/** A button that shows a day in the look of its place, and asks for another one. */
export function DayButton({ day, onChange, className = '', children }: DayButtonProps) {
  const presenter = useService(presenterKey);
  return (
    <ButtonBase
      className={className}
      aria-haspopup="dialog"
      onClick={async ({ currentTarget }) => {
        // The button is also the anchor, which makes the sheet narrower.
        const picked = await showDatePickerForStyle(presenter, day, currentTarget);
        // Null means that the user turned away, so the parent hears nothing.
        if (picked) onChange(picked);
      }}
    >
      {children}
    </ButtonBase>
  );
}
