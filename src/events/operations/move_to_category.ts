import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { editEventSeries } from '../series/edit_event_series.ts';
import { isMoveAway, moveAway } from './move_away.ts';
import { seriesNeedsOf } from './series_needs.ts';

/** Moves an event into another calendar with all its days. False when it stays, and the user has been told why. */
export async function moveToCategory(services: Services, id: string, categoryId: string): Promise<boolean> {
  const needs = seriesNeedsOf(services);
  const { events } = needs;
  const series = events.getEvent(events.seriesIdOf(id));
  if (series?.start && isMoveAway(services, series.categoryId, categoryId)) {
    return moveAway(services, series, series.start, event => event.copyWith({ categoryId }));
  }
  const isMoved = await storedOrTold(services, () =>
    events.change(edit => {
      const seriesId = events.seriesIdOf(id);
      const date = edit.getEvent(seriesId)?.start;
      const day = date && { seriesId, date, scope: 'all' as const };
      return day ? editEventSeries(edit, needs, day, event => event.copyWith({ categoryId })) : false;
    }),
  );
  if (isMoved === false) services.get(toastCenterKey).showOverlayToast('这个日程已被删除');
  return isMoved === true;
}
