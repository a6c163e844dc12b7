import { useContext, useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { noNetworkMessage } from '../result_codes.ts';
import type { SampleChange } from '../unsent/fixtures/sample_overview.ts';
import { type SampleCloudOptions, sampleCloud } from './fixtures/sample_cloud.ts';
import { openSyncPanel } from './open_sync_panel.tsx';
import { SyncStatusIcon } from './sync_status_icon.tsx';

function Sample(options: SampleCloudOptions) {
  const around = useContext(ServicesContext);
  const [services] = useState(() => sampleCloud(around, options));
  return (
    <ServicesContext value={services}>
      <main style={{ padding: 16 }}>
        <button
          type="button"
          ref={button => {
            if (button && button.dataset.opened === undefined) {
              button.dataset.opened = '';
              openSyncPanel(services, button);
            }
          }}
          onClick={event => openSyncPanel(services, event.currentTarget)}
        >
          云同步
        </button>
      </main>
    </ServicesContext>
  );
}

const network = { errorCode: -100, errorMessage: '网络连接失败，请检查网络后自动重试' };
const service = { errorCode: 503, errorMessage: '云服务暂时不可用，将自动重试' };
const soon = { retryCount: 2, nextRetryTime: DateTime.fromInstant(4_000_000_000_000) };

const mixed: readonly SampleChange[] = [
  { title: '和安娜吃饭', operationType: 'create', place: ['我的日历', '个人'], isSending: true },
  { title: '看牙', operationType: 'delete', previous: '{"title":"看牙"}', ...network, ...soon },
  { title: '项目评审', place: ['公司日历', '团队'], errorMessage: '日历服务器拒绝了这项更改：没有写入权限' },
  { title: '买牛奶', entityType: 'todo', operationType: 'create', place: ['我的待办', '工作'] },
  { title: '旅行', entityType: 'category', place: ['我的日历'], ...network, ...soon },
];
const long = '准备下周三和全体供应商一起召开的年度总结会议所需要的全部材料、投影设备以及午餐安排'.repeat(3);

export const screen: RegisteredScreen = {
  title: '云同步',
  views: {
    图标: () => (
      <main style={{ display: 'flex', gap: 16, padding: 16 }}>
        {([null, 'allSynced', 'syncing', 'failed', 'paused'] as const).map(status =>
          [20, 22, 40].map(size => <SyncStatusIcon key={`${status} ${size}`} size={size} status={status} />),
        )}
      </main>
    ),
    空: () => <Sample />,
    等待中: () => <Sample changes={mixed} />,
    失败: () => <Sample changes={mixed.slice(1, 2).map(change => ({ ...change, ...service }))} />,
    需要处理: () => <Sample pullNotice="部分待办暂未处理，原始数据已保留，下次同步重新检查：内容无效" />,
    很久没有应答: () => <Sample pullNotice={noNetworkMessage} lastPullAt={DateTime.wall(2026, 1, 4)} />,
    拉取中: () => <Sample pullProgress="正在拉取日程、待办、记录..." />,
    另一台还在上传: () => <Sample othersUnsent={2350} />,
    登录已过期: () => <Sample isExpired changes={mixed} />,
    已暂停: () => <Sample isPaused changes={mixed} />,
    长标题: () => <Sample changes={[{ title: long, place: [long, long], ...network, ...soon }]} />,
    一万条: () => (
      <Sample
        changes={Array.from({ length: 10_000 }, (_, at) => ({
          title: `日程 ${at + 1}`,
          ...network,
          ...soon,
        }))}
      />
    ),
  },
};
