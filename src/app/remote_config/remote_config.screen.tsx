import { useContext, useEffect } from 'react';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AlmanacBanner } from './almanac_banner.tsx';
import { readAdSlots } from './remote_ad_slot.ts';
import { showRemotePopup } from './remote_popup.tsx';

const notice = { badge: '新年', title: '年历已上架', text: '把新的一年挂在墙上，每天都看得见。' };
const long = { ...notice, title: '全家人一起用的年历、月历和周历都已上架', text: notice.text.repeat(6) };

function Popup(values: JsonObject) {
  const services = useContext(ServicesContext);
  const [slot] = readAdSlots({ ad_list: [{ slot_id: 'startup_popup', ...values }] }, 'startup_popup');
  // biome-ignore lint/correctness/useExhaustiveDependencies: it opens once.
  useEffect(() => {
    if (slot) void showRemotePopup(services, slot);
  }, [services]);
  return null;
}

function Banners({ width }: { readonly width: number }) {
  const list = [notice, { style_token: 'ocean_blue' }, { ...long, style_token: 'emerald_green' }];
  const banners = readAdSlots(
    { ad_list: list.map((entry, id) => ({ id, slot_id: 'almanac_banner', ...entry })) },
    'almanac_banner',
  );
  return (
    <main style={{ display: 'grid', gap: 12, maxWidth: width, margin: '0 auto', padding: 12 }}>
      {banners.map(banner => (
        <AlmanacBanner key={banner.id} banner={banner} />
      ))}
    </main>
  );
}

export const screen: RegisteredScreen = {
  title: '服务的通知',
  views: {
    弹窗: () => <Popup {...notice} />,
    长弹窗: () => <Popup {...long} style_token="berry_red" auto_close_seconds={60} />,
    横幅: () => <Banners width={560} />,
    窄横幅: () => <Banners width={320} />,
  },
};
