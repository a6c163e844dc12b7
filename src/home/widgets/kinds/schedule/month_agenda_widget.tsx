/*
 * Shows the days of a month together with the items of today. The shown month goes to the title
 * and the grid of days, while the head and the list take today and the agenda from the content, so
 * they stay with today whichever month is shown. Pressing the head opens today, and each row gets
 * its own item.
 */
import { monthDayText } from '../../../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { ItemRow } from '../lists/item_row.tsx';
import { MonthDays } from '../parts/month_days.tsx';
import { MonthTitle, useShownMonth } from '../parts/month_title.tsx';
import { OneByOne } from '../parts/one_by_one.tsx';
import { Press } from '../parts/press.tsx';
import { useDayInfo } from '../parts/use_calendar.tsx';
import { WidgetRowList } from '../parts/widget_row_list.tsx';
import type { WidgetProps } from '../widget_content.ts';
import styles from './month_agenda_widget.module.css';

/** 月历与当日日程 */
export function MonthAgendaWidget({ content: { today, agenda } }: WidgetProps<'monthAgenda'>) {
  const shown = useShownMonth(today);
  return (
    <div className={styles.column}>
      <MonthTitle shown={shown} />
      <div className={styles.halves}>
        <OneByOne>
          <MonthDays today={today} month={shown.month} look="compact" />
          <div className={styles.agenda}>
            <TodayHead today={today} count={agenda.length} />
            <WidgetRowList rowHeight={27} gap={2} empty="今天没有安排" page="event">
              {agenda.map(item => (
                <li key={item.key}>
                  <ItemRow item={item} trailing={item.time} isTinted />
                </li>
              ))}
            </WidgetRowList>
          </div>
        </OneByOne>
      </div>
    </div>
  );
}

/**
 * The count is the length of the whole agenda, however many rows the list finds room for.
 */
function TodayHead({ today, count }: { readonly today: number; readonly count: number }) {
  // The hook returns a function that looks up a day, which is why two calls follow each other.
  const { date, badge, lunarDate, hasMark, label } = useDayInfo()(today);
  // Without a lunar date this is no text, and the filter below drops it, as it drops the label of
  // a day without a mark. The dot therefore stands only between two texts, never alone.
  const lunarText = lunarDate && `农历${lunarDate.monthDayText}`;
  return (
    <Press target={{ type: 'event', day: today }} className={styles.head}>
      <span className={styles.date}>
        <b>{`${monthDayText(date)} ${weekdayLabel(date.weekday, '周')}`}</b>
        <b className={styles.today}>今天</b>
        {badge && <span className={badge === '休' ? styles.today : styles.work}>{badge}</span>}
      </span>
      <span className={styles.lunar}>{[lunarText, hasMark && label].filter(Boolean).join(' · ')}</span>
      <span className={styles.count}>{`共${count}项`}</span>
    </Press>
  );
}
