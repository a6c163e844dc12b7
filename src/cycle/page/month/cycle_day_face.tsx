/*
 * Draws one cell of the month: the day's number on its mark, with small icons for its record
 * below. It is memoized, and React compares the props by identity, so a redraw is spared only if
 * the same `day` object comes again.
 */
import HealingOutlined from '@mui/icons-material/HealingOutlined';
import NotesOutlined from '@mui/icons-material/NotesOutlined';
import { memo } from 'react';
import { Hint } from '../../../ui_common/hints/hint.tsx';
import { type CycleDay, describeCycleDay } from '../../rules/cycle_day.ts';
import type { CycleDaySummaryItem } from '../../rules/cycle_day_record.ts';
import { CycleLevelGlyph } from '../look/cycle_level_glyph.tsx';
import styles from './cycle_day_face.module.css';
import { CycleMark, OvulationFlower } from './cycle_mark.tsx';

interface CycleDayFaceProps {
  readonly day: CycleDay;
  readonly isInMonth: boolean;
}

/** How many notes have room below a day. */
const mostItems = 2;

/** What the month shows of a day. */
export const CycleDayFace = memo(function CycleDayFace({ day, isInMonth }: CycleDayFaceProps) {
  const { date, mark, isToday, inStartWindow, dayRecord } = day;
  // Two items give two icons, and four give two icons and `+2`. The ovulation flower is drawn
  // besides and not counted.
  const items = dayRecord?.summaryItems ?? [];
  // Being today is not enough for a hint: without a mark, a start window or a recorded item the
  // title stays empty.
  const saysSomething = mark !== 'none' || inStartWindow || items.length > 0;
  return (
    <Hint title={saysSomething ? describeCycleDay(day) : ''} describeChild isForMouseOnly>
      <span className={isInMonth ? styles.day : `${styles.day} ${styles.ofOtherMonth}`} data-mark={mark}>
        <CycleMark mark={mark}>{isToday ? '今' : date.day}</CycleMark>
        <span className={styles.notes}>
          {mark === 'ovulation' && <OvulationFlower />}
          {items.slice(0, mostItems).map(item => (
            <SummaryIcon key={item.icon} item={item} />
          ))}
          {items.length > mostItems && `+${items.length - mostItems}`}
        </span>
      </span>
    </Hint>
  );
});

/**
 * An item with a `kind` is a level and gets the glyph at that strength. Of the others, whatever is
 * not symptoms gets the notes icon.
 */
function SummaryIcon({ item: { icon, kind, level } }: { readonly item: CycleDaySummaryItem }) {
  if (kind) return <CycleLevelGlyph kind={kind} level={level} size={10} color="currentColor" />;
  return icon === 'symptoms' ? <HealingOutlined /> : <NotesOutlined />;
}
