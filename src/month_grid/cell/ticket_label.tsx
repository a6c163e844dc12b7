import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './ticket_label.module.css';
import type { TicketSaleHint } from './ticket_sale_hint.ts';

interface TicketLabelProps {
  readonly hint: TicketSaleHint;
  readonly isOnMarker?: boolean;
}

export function TicketLabel({ hint, isOnMarker = false }: TicketLabelProps) {
  const { trainTicketFontSize } = useService(appSettingsKey);
  const { travelDay, label, isHoliday } = hint;
  const names = [
    styles.ticket,
    styles[trainTicketFontSize],
    isHoliday ? styles.holiday : '',
    isOnMarker ? styles.onMarker : '',
  ];
  return (
    <span className={names.join(' ')} title={`${monthDayText(travelDay)}车票今日开售`}>
      抢{label}
    </span>
  );
}
