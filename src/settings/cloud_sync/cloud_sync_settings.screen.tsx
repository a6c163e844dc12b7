import { useContext, useState } from 'react';
import { type SampleCloudOptions, sampleCloud } from '../../cloud/ui/fixtures/sample_cloud.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { SettingsPage } from '../frame/settings_page.tsx';

function Sample(options: SampleCloudOptions) {
  const around = useContext(ServicesContext);
  const [services] = useState(() => sampleCloud(around, options));
  return (
    <ServicesContext value={services}>
      <main style={{ height: '100dvh' }}>
        <SettingsPage input="cloudSync" />
      </main>
    </ServicesContext>
  );
}

export const screen: RegisteredScreen = {
  title: '云同步设置',
  views: {
    已同步: () => <Sample />,
    需要处理: () => <Sample pullNotice="部分待办暂未处理" />,
    登录已过期: () => <Sample isExpired />,
  },
};
