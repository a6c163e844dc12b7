import FormatQuoteRounded from '@mui/icons-material/FormatQuoteRounded';
import type { DateTime } from '../../base/time/date_time.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { zodiacAnimal } from '../../calendar_core/lunar/ganzhi.ts';
import type { DateCardProgress } from '../progress/date_card_progress.ts';
import { DateCardProgressRow } from '../progress/date_card_progress_row.tsx';
import styles from './date_card.module.css';
import type { DayInfo } from './day_info.ts';

interface DateCardProps {
  readonly date: DateTime;
  readonly today: DateTime;
  readonly info: DayInfo;
  readonly progress: DateCardProgress;
  readonly onOpenLifeSettings: () => void;
}

/** A card that says what a day is called, what it suits, and a saying to go with it. */
export function DateCard({ date, today, info, progress, onOpenLifeSettings }: DateCardProps) {
  const { lunarDate, constellation, labels, yi, ji, motto, kind } = info;
  return (
    <article className={`${styles.card} ${styles[kind]}`}>
      <header className={styles.head}>
        <p className={styles.month}>
          {`${date.year} · ${date.month}月`}
          <span className={styles.away}>{relativeDayWord(date.daysSince(today), -1, 1)}</span>
        </p>
        <div className={styles.date}>
          <b className={styles.number}>{String(date.day).padStart(2, '0')}</b>
          <div className={styles.names}>
            <b className={styles.weekday}>{weekdayLabel(date.weekday, '周')}</b>
            {lunarDate && (
              <>
                <b className={styles.lunarDay}>{lunarDate.monthDayText}</b>
                <span>
                  {`${lunarDate.yearGanzhi}年 · ${lunarDate.monthGanzhi}月 · ${lunarDate.dayGanzhi}日`}
                </span>
              </>
            )}
            <span>
              {lunarDate && `${zodiacAnimal(lunarDate.yearGanzhi)}年 · `}
              {constellation}
            </span>
          </div>
        </div>
        {labels.length > 0 && (
          <ul className={styles.labels}>
            {labels.map(label => (
              <li key={label}>{label}</li>
            ))}
          </ul>
        )}
      </header>
      <figure className={styles.motto}>
        <FormatQuoteRounded />
        <blockquote>{motto.text}</blockquote>
        <figcaption>{`—— ${motto.author}`}</figcaption>
      </figure>
      <DateCardProgressRow progress={progress} onOpenLifeSettings={onOpenLifeSettings} />
      {yi.length + ji.length > 0 && (
        <div className={styles.activities}>
          <Activities title="宜" names={yi} otherwise="诸事不宜" />
          <Activities title="忌" names={ji} otherwise="无禁忌" />
        </div>
      )}
    </article>
  );
}

interface ActivitiesProps {
  readonly title: '宜' | '忌';
  readonly names: readonly string[];
  /** The text when there are no names. */
  readonly otherwise: string;
}

const mostActivities = 8;

function Activities({ title, names, otherwise }: ActivitiesProps) {
  return (
    <section className={title === '宜' ? styles.yi : styles.ji}>
      <h3>{title}</h3>
      <p>{names.slice(0, mostActivities).join(' ') || otherwise}</p>
    </section>
  );
}
