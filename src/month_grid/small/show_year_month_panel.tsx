import type { DateTime } from '../../base/time/date_time.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';

const width = 280;

/**
 * Asks for a month in a card under the title of the present one. Gives the 1st of the month that was picked, null when
 * none was.
 */
export async function showYearMonthPanel(
  presenter: Presenter,
  initialMonth: DateTime,
  title: Anchor,
): Promise<DateTime | null> {
  const { YearMonthPanel } = await import('./year_month_panel.tsx');
  return presenter.showAdaptiveFormSheet<DateTime>(
    '选择年月',
    close => <YearMonthPanel initialMonth={initialMonth} onMonthPicked={close} />,
    { maxWidth: width, anchor: centredOn(title), isTitleHidden: true, isPopoverOnPhones: true },
  );
}

/** Lets the panel open below the middle of a control. Popovers begin where their control does. */
function centredOn(control: Anchor): Anchor {
  return {
    getBoundingClientRect() {
      const { left, right, top, bottom } = control.getBoundingClientRect();
      const middle = (left + right) / 2;
      return { left: middle - width / 2, right: middle + width / 2, top, bottom };
    },
  };
}
