/*
 * Draws a card for one date from the LunarDate computed out of it. The head shows the lunar day,
 * the year with its animal and a solar term if there is one, and its two buttons open other pages
 * through the page opener. The body comes from a dynamic import, so its code is fetched apart from
 * this card and gets the same LunarDate.
 */
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import ButtonBase from '@mui/material/ButtonBase';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { zodiacAnimal } from '../../calendar_core/lunar/ganzhi.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { CardShell } from '../../ui_common/cards/card_shell.tsx';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import styles from './almanac_card.module.css';
import { almanacDetailPageKey, luckyDaysPageKey } from './almanac_pages.ts';

/** Comes with the table of the almanac, which the month need not wait for. */
const DayActivities = fetchedPage(async () => (await import('./day_activities.tsx')).DayActivities);

/** What a day is called in the old calendar, and what it suits. */
export function CalendarAlmanacCard({ date }: { readonly date: DateTime }) {
  // Hooks must run in the same order at each render, so this one stands before the early return
  // below.
  const pages = useService(pageOpenerKey);
  const lunar = LunarDate.fromSolar(date);
  // A date that has no LunarDate gets no card at all, so the rest may rely on one.
  if (!lunar) return null;
  const { monthDayText, yearGanzhi, solarTermName } = lunar;
  return (
    <CardShell className={styles.card}>
      <div className={styles.head}>
        <ButtonBase
          className={styles.open}
          aria-label={`${monthDayText}，黄历详情`}
          onClick={() => pages.open(almanacDetailPageKey, date)}
        >
          <span className={styles.lunarDate}>{monthDayText}</span>
          <span className={styles.year}>
            {`${yearGanzhi}年 · 属${zodiacAnimal(yearGanzhi)}`}
            {solarTermName && <span className={styles.term}>{solarTermName}</span>}
          </span>
        </ButtonBase>
        <ButtonBase className={styles.search} onClick={() => pages.open(luckyDaysPageKey, null)}>
          <WbSunnyOutlined />
          查吉日
        </ButtonBase>
      </div>
      <div className={styles.activities}>
        <DayActivities lunar={lunar} />
      </div>
    </CardShell>
  );
}
