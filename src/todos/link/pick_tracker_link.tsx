import type { Services } from '../../app_state/services.ts';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { loadedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { type ChosenTrackerLink, TrackerLinkSheet } from './tracker_link_sheet.tsx';

interface LinkedTodo {
  /** What a new tracker item is called unless the user says otherwise. */
  readonly title: string;
  readonly link: TrackingLink | null;
}

/** Asks where the ticks of a todo are recorded. Null: everything stays as it is. */
export async function pickTrackerLink(
  services: Services,
  { title, link }: LinkedTodo,
): Promise<ChosenTrackerLink | null> {
  const trackers = services.get(recordManagerKey);
  if (!(await loadedOrTold(services, trackers, '无法载入追踪项目，请重试'))) return null;
  return services.get(presenterKey).showAdaptiveFormSheet<ChosenTrackerLink>(
    '联动追踪记录',
    close => <TrackerLinkSheet defaultName={title} link={link} close={close} />,
    // The search field stays where it is when less is found.
    { maxWidth: 440, isTitleHidden: true, growsDownwards: true },
  );
}
