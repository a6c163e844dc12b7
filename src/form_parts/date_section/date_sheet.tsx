/*
 * Opens a sheet that asks for one day and hands the answer back as a promise. Tiles offer the
 * shortcuts counted from the device's today, and a button leads to the full date picker. Each way
 * to an answer ends in close with an object around the day, which keeps a cleared date, { day:
 * null }, apart from a sheet that was dismissed, plain null. Callers have to check for both.
 */
import BedtimeOutlined from '@mui/icons-material/BedtimeOutlined';
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import EventOutlined from '@mui/icons-material/EventOutlined';
import LightModeOutlined from '@mui/icons-material/LightModeOutlined';
import WeekendOutlined from '@mui/icons-material/WeekendOutlined';
import WorkOutlineRounded from '@mui/icons-material/WorkOutlineRounded';
import Button from '@mui/material/Button';
import type { CSSProperties } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { type Close, type Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './date_sheet.module.css';
import { dateShortcuts } from './date_shortcuts.ts';

interface DateSheetOptions {
  /** The day that the item has. Null without one. */
  readonly date: DateTime | null;
  /** Whether the date can be taken away. */
  readonly canClear?: boolean | undefined;
  /** The control at which the sheet opens on a wide window. */
  readonly anchor?: Anchor | undefined;
}

/** The chosen day. Null: the item has no date from now on. */
interface ChosenDay {
  readonly day: DateTime | null;
}

/** Asks for a day: offers those that people mean most often, and all others. Null when the user turns away. */
export function showDateSheet(
  presenter: Presenter,
  { anchor, ...options }: DateSheetOptions,
): Promise<ChosenDay | null> {
  // The anchor is split off because only the presenter needs it to place the sheet; the other
  // options go to the content.
  return presenter.showAdaptiveFormSheet<ChosenDay>(
    '设置日期',
    close => <DateSheet {...options} close={close} />,
    { maxWidth: 360, anchor },
  );
}

/**
 * Matched to the shortcuts by position, not by label: the first belongs to today, the fourth to
 * the weekend, the fifth to Monday. A change of order in dateShortcuts needs the same change here.
 */
const looks = [
  { icon: LightModeOutlined, color: '#FF9800' },
  { icon: BedtimeOutlined, color: '#5C6BC0' },
  { icon: CalendarTodayOutlined, color: '#26A69A' },
  { icon: WeekendOutlined, color: '#66BB6A' },
  { icon: WorkOutlineRounded, color: '#42A5F5' },
  { icon: EventOutlined, color: '#EC407A' },
];

interface DateSheetProps extends Omit<DateSheetOptions, 'anchor'> {
  readonly close: Close<ChosenDay>;
}

function DateSheet({ date, canClear, close }: DateSheetProps) {
  const presenter = useService(presenterKey);
  const { today } = useService(deviceKey).clock;

  async function pickOther() {
    // The picker opens at the item's day, or at today when it has none. Leaving it without a day
    // keeps this sheet open, so a tile can still be chosen.
    const day = await showDatePickerForStyle(presenter, date ?? today);
    if (day) close({ day });
  }

  return (
    <>
      <div className={styles.tiles}>
        {dateShortcuts(today).map(({ label, date: day }, index) => {
          // A shortcut beyond the end of looks gets the EventOutlined icon and no tile colour,
          // rather than failing on the missing entry.
          const { icon: Icon = EventOutlined, color } = looks[index] ?? {};
          return (
            <button
              key={label}
              type="button"
              style={{ '--tile': color } as CSSProperties}
              onClick={() => close({ day })}
            >
              <span className={styles.day}>
                <Icon />
                {day.month}/{day.day}
              </span>
              {label}
            </button>
          );
        })}
      </div>
      <Button fullWidth className={styles.other} startIcon={<CalendarMonthOutlined />} onClick={pickOther}>
        选择其他日期
      </Button>
      {canClear && (
        <Button fullWidth color="error" onClick={() => close({ day: null })}>
          清除日期
        </Button>
      )}
    </>
  );
}
