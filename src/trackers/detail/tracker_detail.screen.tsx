/*
 * Lists sample views of an opened tracker: as a page of its own, and as the detail beside a list.
 * The chosen names give a check-in tracker, one with values and one without records.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { TrackerDetail } from './tracker_detail.tsx';
import { TrackerDetailPage } from './tracker_detail_page.tsx';

/** Shows a tracker that the app has. One with another name has no records. */
function Page({ name }: { readonly name: string }) {
  return (
    <div style={{ height: '100dvh', maxWidth: 760 }}>
      <TrackerDetailPage input={{ name }} />
    </div>
  );
}

/**
 * Closing does nothing here, as there is no list to go back to.
 */
function BesideList({ name, width }: { readonly name: string; readonly width?: number }) {
  return (
    <div style={{ height: '100dvh', maxWidth: width }}>
      <TrackerDetail name={name} onClose={() => {}} />
    </div>
  );
}

/**
 * Long enough to press on the header, above all in the view 420 pixels wide.
 */
const longName = '每天早上沿着滨江绿道慢跑，从家到第三座桥再回来';

export const screen: RegisteredScreen = {
  title: '追踪详情',
  views: {
    打卡: () => <Page name="健身打卡" />,
    数值: () => <Page name="跑步" />,
    没有记录: () => <Page name={longName} />,
    列表旁: () => <BesideList name="跑步" />,
    窄栏: () => <BesideList name={longName} width={420} />,
  },
};
