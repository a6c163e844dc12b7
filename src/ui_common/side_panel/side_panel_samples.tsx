import InboxOutlined from '@mui/icons-material/InboxOutlined';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import { useState } from 'react';
import type { PanelItem } from './panel_item.ts';
import { PanelList, SortablePanelList } from './panel_list.tsx';
import { PanelCheckboxRow, PanelRow } from './panel_row.tsx';
import { PanelAddButton, PanelSection } from './panel_section.tsx';
import { PanelTags } from './panel_tags.tsx';
import { SidePanel } from './side_panel.tsx';
import styles from './side_panel_samples.module.css';

const lists = [
  { label: '工作', color: 0xff4caf50, count: 19 },
  { label: '把家里的每一个柜子都整理一遍', color: 0xffff9800, count: 5 },
  { label: '还没有待办的清单', color: 0xff9c27b0, count: 0 },
];
const tags = ['亲子', '健康', '学习', '出行'].map((label, place) => ({
  ...{ key: label, label, count: place },
  color: place % 2 === 0 ? 0xffea8a25 : null,
}));
const nothing = () => {};

export function SidePanelSamples() {
  const [chosen, setChosen] = useState('今天');
  const [order, setOrder] = useState(lists);
  const [isShown, setShown] = useState(true);
  const itemOf = (item: Pick<PanelItem, 'label' | 'count'>) => ({
    ...{ ...item, key: item.label, selected: item.label === chosen },
    onChoose: () => setChosen(item.label),
  });

  async function reorder(from: number, gap: number): Promise<void> {
    const moved = order.slice(from, from + 1);
    setOrder(order.toSpliced(gap, 0, ...moved).toSpliced(gap > from ? from : from + 1, 1));
  }

  return (
    <main className={styles.page}>
      <h1>侧栏</h1>
      <div className={styles.side}>
        <SidePanel label="筛选" title="待办">
          <PanelList>
            <PanelRow item={{ ...itemOf({ label: '今天', count: 5 }), icon: WbSunnyOutlined }} />
            <PanelRow item={{ ...itemOf({ label: '星标', count: 0 }), icon: StarBorderRounded }} />
            <PanelRow item={{ ...itemOf({ label: '全部', count: 46 }), icon: InboxOutlined }} />
          </PanelList>
          <PanelSection title="清单" actions={<PanelAddButton label="新建清单" onClick={nothing} />}>
            <SortablePanelList
              items={order.map(list => ({ ...itemOf(list), color: list.color, onMore: nothing }))}
              onReorder={reorder}
            />
          </PanelSection>
          <PanelSection
            title="我的日历"
            checkbox={{
              label: '显示全部日历',
              value: isShown || null,
              onChange: () => setShown(!isShown),
            }}
          >
            <PanelList>
              <PanelCheckboxRow
                item={{ key: 'work', label: '工作', color: 0xff2196f3, onMore: nothing }}
                value={isShown}
                onChange={() => setShown(!isShown)}
              />
              <PanelCheckboxRow
                item={{ key: 'family', label: '家庭', color: 0xffffeb3b, onMore: nothing }}
                value
                onChange={nothing}
                isFaint
              />
            </PanelList>
          </PanelSection>
          <PanelSection title="收起的日历" startsFolded>
            <p>没有</p>
          </PanelSection>
          <PanelTags
            tags={tags}
            onPress={nothing}
            onEdit={nothing}
            add={{ label: '新建标签', run: nothing }}
            most={3}
          />
        </SidePanel>
      </div>
    </main>
  );
}
