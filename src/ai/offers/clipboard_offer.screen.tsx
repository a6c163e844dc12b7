/*
 * Shows the card for a copied text in the gallery, next to the host of the reminders, without
 * reading a clipboard.
 */
import { useContext, useEffect } from 'react';
import { RemindersHost } from '../../reminders/ringing/reminders_host.tsx';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { ClipboardOffer } from './clipboard_offer.tsx';
import { clipboardOffers } from './clipboard_offers.ts';

export const screen: RegisteredScreen = {
  title: '剪贴板',
  views: {
    复制的文本: () => <Sample text="周五下午3点和李姐看房" />,
    // 24 characters repeated 20 times make 480, more than the 400 that the card shows.
    长文本和提醒: () => (
      <Sample text={'本周五下午2点半在实验小学二楼报告厅召开家长会。'.repeat(20)} isAsking />
    ),
  },
};

function Sample({ text, isAsking = false }: { readonly text: string; readonly isAsking?: boolean }) {
  const services = useContext(ServicesContext);
  // Without a dependency list this runs after each render and sets both values again.
  useEffect(() => {
    clipboardOffers(services).offer.value = text;
    services.get(backgroundRingingKey).isAsking.value = isAsking;
  });
  return (
    <>
      <RemindersHost />
      <ClipboardOffer />
    </>
  );
}
