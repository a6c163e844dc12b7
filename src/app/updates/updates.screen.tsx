import { useContext, useEffect } from 'react';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { showUpgradeDialog } from './upgrade_dialog.tsx';
import { UpgradeInfo } from './upgrade_info.ts';

const logs = '1. 日历打开更快\n2. 新的放假安排会自己到来\n3. 修复了几处显示问题';

function Sample(values: { readonly type: number; readonly logs?: string }) {
  const services = useContext(ServicesContext);
  const offer = { new_version: '1.2.0', url: 'https://example.com', ...values };
  // biome-ignore lint/correctness/useExhaustiveDependencies: it opens once.
  useEffect(() => {
    void showUpgradeDialog(services, UpgradeInfo.fromJson(offer));
  }, [services]);
  return null;
}

export const screen: RegisteredScreen = {
  title: '新版本',
  views: {
    可以稍后: () => <Sample type={1} logs={logs} />,
    必须更新: () => <Sample type={2} />,
    说明很长: () => <Sample type={1} logs={Array(12).fill(logs).join('\n')} />,
  },
};
