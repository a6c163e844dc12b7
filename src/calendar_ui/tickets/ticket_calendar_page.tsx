/*
 * Draws a month in which each day names the travel day whose tickets go on sale then, with the
 * details of the selected day below. `TicketCalendarState` holds the month and the selection and
 * works out the sales. Paging and pressing a day go to that state, and the tiles and the details
 * both ask it through `saleOn`, so they agree.
 */
import ArrowForwardRounded from '@mui/icons-material/ArrowForwardRounded';
import { useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { DayTile } from '../../month_grid/small/day_tile.tsx';
import { PagedMonth } from '../../month_grid/small/paged_month.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { TicketCalendarState, type TicketSale } from './ticket_calendar.ts';
import styles from './ticket_calendar_page.module.css';

/** 抢票日历: on each day stands the day of travel whose tickets go on sale. */
export function TicketCalendarPage() {
  // The state takes the whole of the services, as it looks up the presale days anew each time it
  // is asked about a day.
  const services = useContext(ServicesContext);
  const tickets = useViewState(TicketCalendarState, { services });
  const { monthIndex, selectedDay, today, weekStart } = tickets;
  // Days of the neighbouring months get no tile from `drawDay`, since `isInMonth` is false for
  // them.
  return (
    <div className={styles.page}>
      <section className={styles.month}>
        <PagedMonth
          index={monthIndex}
          onIndexChange={index => tickets.showMonth(index)}
          selected={selectedDay}
          onSelect={day => tickets.selectDay(day)}
          {...{ today, weekStart }}
          rowHeight="calc(3.1rem + 32px)"
          nameOf={day => tickets.nameOf(day)}
          drawDay={(day, isInMonth) => isInMonth && <SaleDay day={day} sale={tickets.saleOn(day)} />}
        />
      </section>
      <SaleDetails day={selectedDay} sale={tickets.saleOn(selectedDay)} />
    </div>
  );
}

/**
 * `sale` is null on a day for which the state finds no hint.
 */
interface SaleDayProps {
  readonly day: DateTime;
  readonly sale: TicketSale | null;
}

/**
 * A holiday takes the place of the travel date: 17 September shows 抢国庆 with 15 days of presale,
 * and 18 September shows 10月2日 with 出发 below it.
 */
function SaleDay({ day, sale }: SaleDayProps) {
  return (
    <DayTile day={day.day} className={sale?.holiday ? `${styles.day} ${styles.holiday}` : styles.day}>
      {sale?.holiday ? (
        <span className={styles.chip}>抢{sale.holiday}</span>
      ) : (
        <span className={styles.travel}>
          {sale?.travelLabel}
          <br />
          出发
        </span>
      )}
    </DayTile>
  );
}

/**
 * Without a sale the whole section goes away. With one, changes are announced politely to screen
 * readers as the selection moves.
 */
function SaleDetails({ day, sale }: SaleDayProps) {
  if (!sale) return null;
  const { travelDay, holiday, travelLabel, lunarDay } = sale;
  // A holiday wins over the lunar day: 国庆出行, otherwise 初五出发. On an ordinary solar day `lunarDay`
  // is empty, so there is no heading and the two dates speak for themselves.
  const title = holiday ? `${holiday}出行` : lunarDay && `${travelLabel}出发`;
  return (
    <section className={styles.details} aria-live="polite">
      {title && <h2>{title}</h2>}
      <div className={styles.dates}>
        <DateBlock caption="开售日" day={day} />
        <ArrowForwardRounded />
        <DateBlock caption="出发日" day={travelDay} lunarDay={lunarDay} />
      </div>
    </section>
  );
}

/**
 * `lunarDay` is given for the day of travel only, and an empty one leaves out its line.
 */
interface DateBlockProps {
  readonly caption: string;
  readonly day: DateTime;
  readonly lunarDay?: string;
}

function DateBlock({ caption, day, lunarDay }: DateBlockProps) {
  return (
    <p className={styles.date}>
      <span>{caption}</span>
      <b>{dateText(day)}</b>
      <span>{weekdayLabel(day.weekday, '星期')}</span>
      {lunarDay && <span>农历{lunarDay}</span>}
    </p>
  );
}
