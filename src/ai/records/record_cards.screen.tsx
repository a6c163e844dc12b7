import type { DateTime } from '../../base/time/date_time.ts';
import { recordTimeOf, TrackerRecord } from '../../trackers/data/tracker_record.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SampleCard } from '../panel/sample_card.tsx';

export const screen: RegisteredScreen = {
  title: '助手的便签和追踪卡片',
  views: {
    修改便签: () => <SampleCard card={() => ({ ...change, title: '修改便签', preview })} />,
    失败: () => (
      <SampleCard
        card={() => ({
          ...change,
          title: '删除便签',
          preview: '1. 采购\n采购\n面包\n牛奶\n标签：家',
          error: '对象已变化、被锁定或删除，请重新生成预览。',
        })}
      />
    ),
    已完成: () => <SampleCard card={() => ({ ...change, title: '修改便签', preview, isDone: true })} />,
    追踪记录: () => <SampleCard card={(_, today) => drafts(today)} />,
    已导入: () => <SampleCard card={(_, today) => ({ ...drafts(today), isDone: true })} />,
  },
};

const change = { kind: 'localDataPlan', plan: { operation: 'update', entries: [] } } as const;
const preview = '家庭采购清单\n正文替换：面包 → 馒头\n标签：家 → 周末\n\n车位\n追加正文：电梯口左转第三个';

function drafts(today: DateTime) {
  const time = recordTimeOf(today.with({ hour: 7, minute: 5 }));
  const records = [
    new TrackerRecord({ id: '0', name: '跑步', type: '户外跑', value: '5', unit: '公里', ...time }),
    new TrackerRecord({ id: '1', name: '冥想', desc: '睡前十分钟', ...time }),
    new TrackerRecord({
      id: '2',
      name: '给住在呼和浩特的大舅家最小的那位表妹打电话',
      value: '1234567890',
      unit: '分钟（估计）',
      ...time,
    }),
  ];
  return { kind: 'recordListImport', text: `我整理出了${records.length}条追踪记录`, records } as const;
}
