/*
 * Shows special days of one kind, either as a single large day or as rows. `SpecialDaysWidget`
 * chooses between the two by size, and `accentClass` gives both the same colouring. The days are
 * taken in the order in which they come, without sorting, so the large one is simply the first of
 * `days`.
 */
import { Press } from '../parts/press.tsx';
import { WidgetRowList } from '../parts/widget_row_list.tsx';
import type { WidgetProps, WidgetSpecialDay } from '../widget_content.ts';
import styles from './special_days_widget.module.css';

type SpecialDaysKind = 'birthday' | 'remember' | 'countdown' | 'holiday';

const emptyTexts: Readonly<Record<SpecialDaysKind, string>> = {
  birthday: '暂无生日',
  remember: '暂无纪念日',
  countdown: '暂无倒数日',
  holiday: '暂无近期节日节气',
};

/** 生日提醒, 纪念日, 倒数日 and 节日节气: the next day, or rows of them. */
export function SpecialDaysWidget({ content, size }: WidgetProps<SpecialDaysKind>) {
  const { kind, days } = content;
  const [first] = days;
  // A small widget without days passes this line and gets the list, which then shows the empty
  // text of its kind.
  if (size === 'small' && first) return <NextDay kind={kind} day={first} />;
  const rows = size === 'medium' ? { rowHeight: 42, gap: 6 } : { rowHeight: 44, gap: 7 };
  return (
    <div className={styles.list}>
      <WidgetRowList {...rows} empty={emptyTexts[kind]} page={kind}>
        {days.map(day => (
          <li key={day.key}>
            <DayRow kind={kind} day={day} />
          </li>
        ))}
      </WidgetRowList>
    </div>
  );
}

interface DayProps {
  readonly kind: SpecialDaysKind;
  readonly day: WidgetSpecialDay;
}

function NextDay({ kind, day: { title, tag, days, date, target } }: DayProps) {
  // A birthday titled only with a name gets the suffix, so 小明 becomes 小明生日, while a title that
  // already contains 生日 is left as it is.
  const name = kind === 'birthday' && !title.includes('生日') ? `${title}生日` : title;
  return (
    <Press target={target} className={`${styles.next} ${accentClass(kind, tag)}`}>
      {tag && <span className={styles.tab}>{tag}</span>}
      <span className={styles.name}>{name}</span>
      <span className={styles.count}>{days === 0 ? '今' : days}</span>
      <span className={styles.date}>{date}</span>
    </Press>
  );
}

/**
 * The tag's place depends on the kind: a chip before the title for holidays, a pill after it for
 * birthdays and 纪念日, and none for countdowns. A day with `days` of -3 reads 3天前, and one with 0
 * reads 0天.
 */
function DayRow({ kind, day: { title, tag, days, date, target } }: DayProps) {
  const hasPill = kind === 'birthday' || kind === 'remember';
  return (
    <Press target={target} className={`${styles.row} ${accentClass(kind, tag)}`}>
      {kind === 'holiday' && <span className={styles.chip}>{tag}</span>}
      <b className={hasPill ? styles.title : `${styles.title} ${styles.wide}`}>{title}</b>
      {hasPill && tag && <span className={styles.pill}>{tag}</span>}
      <span className={styles.date}>{date}</span>
      <span className={styles.days}>
        <b>{Math.abs(days)}</b>
        {days < 0 ? '天前' : '天'}
      </span>
    </Press>
  );
}

/**
 * Solar terms are holidays told apart by their tag alone. Otherwise the class has the name of the
 * kind.
 */
function accentClass(kind: SpecialDaysKind, tag: string): string | undefined {
  return kind === 'holiday' && tag === '节气' ? styles.term : styles[kind];
}
