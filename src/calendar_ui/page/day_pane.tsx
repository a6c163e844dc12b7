/*
 * Puts a header for the chosen day above its agenda, which sits in a container with a kept scroll
 * position. Refs carry that position and the day it belongs to from render to render without
 * causing one. `useKeptPlace` gets the container and the position, and the layout effect resets
 * both when the day changes.
 */
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import { useLayoutEffect, useRef } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { DayHeaderLabel } from '../../ui_common/cards/day_header_label.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { useKeptPlace } from '../../ui_common/scroll/kept_place.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { upcomingPageKey } from '../coming/upcoming_page_key.ts';
import { dateDetailsPageKey } from '../day/date_details_page_key.ts';
import { DayAgendaList } from '../day/day_agenda_list.tsx';
import styles from './day_pane.module.css';

interface DayPaneProps {
  readonly day: DateTime;
  readonly today: DateTime;
  readonly categoryIds: ReadonlySet<string> | undefined;
}

/** Shows what is on the chosen day, and leads to what comes after it. */
export function DayPane({ day, today, categoryIds }: DayPaneProps) {
  const pages = useService(pageOpenerKey);
  const list = useRef<HTMLDivElement>(null);
  const place = useRef(0);
  // Starts with the first day shown, so the effect does nothing on mount and leaves a position
  // already in `place` alone.
  const shownDay = useRef(day.epochDay);
  useKeptPlace(list, place);
  // Runs before the browser paints, so the new day is not seen for a frame at the old day's
  // position.
  useLayoutEffect(() => {
    if (day.epochDay === shownDay.current) return;
    // Another day is read from its beginning. A list that is there already is left alone, which spares the browser a
    // layout.
    if (place.current > 0) list.current?.scrollTo(0, 0);
    place.current = 0;
    shownDay.current = day.epochDay;
  }, [day.epochDay]);
  return (
    <div className={styles.pane}>
      <div className={styles.header}>
        <DayHeaderLabel
          date={day}
          today={today}
          onClick={() => pages.open(dateDetailsPageKey, day)}
          trailing={
            <CvAppBarActionButton
              icon={<EventNoteOutlined />}
              tooltip="近期事件"
              onClick={() => pages.open(upcomingPageKey)}
            />
          }
        />
      </div>
      <div ref={list} className={styles.list}>
        <DayAgendaList date={day} categoryIds={categoryIds} />
      </div>
    </div>
  );
}
