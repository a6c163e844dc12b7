/*
 * Registers views of the tracker list for the gallery. Most of them draw the real list with the
 * trackers in the app's stores, after setting the display mode and the search. The view for long
 * names passes made-up facts straight to the items instead, so it looks the same whatever is
 * stored.
 */
import { useContext, useEffect } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { RecordCategory } from '../data/record_category.ts';
import { trackerFilterOf } from './tracker_filter.ts';
import { TrackerItem } from './tracker_item.tsx';
import { TrackerListState } from './tracker_list.ts';
import { TrackerList } from './tracker_list.tsx';

interface SampleListProps {
  readonly recordDisplayMode?: 'list' | 'grid';
  readonly search?: string;
  readonly isChoosing?: boolean;
}

const page = { display: 'flex', height: '100dvh', background: 'var(--cv-panel-page)' } as const;

/** Shows the trackers that the app has. */
function SampleList({ recordDisplayMode = 'list', search = '', isChoosing = false }: SampleListProps) {
  const services = useContext(ServicesContext);
  const settings = useService(appSettingsKey);
  const isSinglePane = usePhoneLayout();
  // Settings and filter are shared by the whole app and outlast a view. Each view therefore writes
  // both, even the default mode and an empty search, or it would show what the former view had
  // set.
  useEffect(() => {
    settings.change({ recordDisplayMode });
    trackerFilterOf(services).setSearchText(search);
  }, [services, settings, recordDisplayMode, search]);
  return (
    <main style={{ ...page, maxWidth: isSinglePane ? undefined : 420 }}>
      <TrackerList
        isSinglePane={isSinglePane}
        openName="咖啡"
        chosenNames={isChoosing ? new Set(['咖啡', '跑步']) : null}
      />
    </main>
  );
}

const long = '每天早上沿着滨江绿道慢跑，从家到第三座桥再回来';
const look = { iconCodePoint: 0xe1dc, colorValue: 0xffffc107 };
/**
 * Each sample holds the item, its tag, its value and its age, in that order. The locked one has an
 * empty tag and value, as the list would give them.
 */
const samples = [
  [new RecordCategory({ name: '体重' }), '健康', '72.5 kg', '今天'],
  [new RecordCategory({ name: long, isStar: true, ...look }), '每天都要坚持的好习惯', '12.5 公里', '128天前'],
  [new RecordCategory({ name: '睡眠', isStar: true, isLock: true }), '', '', '1天前'],
] as const;

function SampleItems({ width }: { readonly width: number }) {
  const services = useContext(ServicesContext);
  const list = useViewState(TrackerListState, { services, isSinglePane: false });
  // Each list is a size container of its own, so container queries follow the given width, not the
  // window's. The counts by place are 1, 1204 and 2407, to try short and long numbers, and the
  // third sample is highlighted.
  return (['row', 'card'] as const).map(look => (
    <ul key={look} style={{ width, padding: 0, containerType: 'inline-size' }}>
      {samples.map(([item, tag, value, age], place) => (
        <TrackerItem
          key={item.name}
          {...{ list, item, look, tag, value, age }}
          count={1 + place * 1203}
          isHighlighted={place === 2}
          isChoosing={false}
          isSinglePane={false}
        />
      ))}
    </ul>
  ));
}

export const screen: RegisteredScreen = {
  title: '追踪列表',
  views: {
    列表: () => <SampleList />,
    网格: () => <SampleList recordDisplayMode="grid" />,
    选择: () => <SampleList isChoosing />,
    搜索: () => <SampleList search="公里" />,
    没有找到: () => <SampleList search="没有这样的追踪" />,
    // The same samples at three widths; 124 is also the width of a grid card beside another pane
    // at normal text size.
    长名称: () => (
      <main style={{ ...page, flexWrap: 'wrap', gap: 24, padding: 24 }}>
        <SampleItems width={340} />
        <SampleItems width={240} />
        <SampleItems width={124} />
      </main>
    ),
  },
};
