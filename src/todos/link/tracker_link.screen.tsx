import { useContext } from 'react';
import type { TrackingLink } from '../../events/model/tracking_link.ts';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { showNumericCompletionDialog } from '../../trackers/tick/numeric_completion_dialog.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { pickTrackerLink } from './pick_tracker_link.tsx';
import { showTrackerLinkHelp } from './tracker_link_help.tsx';

/**
 * As long as the trackers hold no item of this name, the sheet starts with creating one and fills
 * in the name and unit from here.
 */
const gone: TrackingLink = {
  ...{ seriesId: 's', projectRemoteId: '', recordType: '户外', isCheckIn: false, unit: '公里' },
  projectName: '每天早上沿着滨江绿道慢跑，从家到第三座桥再回来',
};

function Opened({ title = '锻炼', link = null }: { title?: string; link?: TrackingLink | null }) {
  const services = useContext(ServicesContext);
  return <OpenedSample open={() => pickTrackerLink(services, { title, link })} />;
}

function Completion({ name, unit }: { name: string; unit: string }) {
  const services = useContext(ServicesContext);
  const record = new TrackerRecord({ name, unit, type: '户外', year: 2026, month: 3, day: 5 });
  return <OpenedSample open={() => showNumericCompletionDialog(services, record)} />;
}

export const screen: RegisteredScreen = {
  title: '待办联动追踪',
  views: {
    选择: () => <Opened />,
    已失效: () => <Opened link={gone} />,
    数值: () => <Completion name="跑步" unit="公里" />,
    // Joins a long name with a long unit, to show how the dialog copes with both at once.
    长名称: () => <Completion name={gone.projectName} unit="毫克每千克体重每天" />,
    帮助: () => <OpenedSample open={presenter => showTrackerLinkHelp(presenter)} />,
  },
};
