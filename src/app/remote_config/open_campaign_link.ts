import { deviceKey } from '../../app_state/device_services.ts';
import { launchTargetsKey } from '../../app_state/launch_targets.ts';
import type { Services } from '../../app_state/services.ts';
import { type UsageParameters, usageEventsKey } from '../../app_state/usage_events.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { readAppLink } from '../router/app_link.ts';
import type { RemoteAdSlot } from './remote_ad_slot.ts';

/**
 * Opens the link of a notice: in the app, or as a page in the user's browser. False when the user was told why that
 * does not work.
 */
export async function openCampaignLink(services: Services, slot: RemoteAdSlot): Promise<boolean> {
  reportNotice(services, 'ad_click', slot);
  const link = slot.jumpUrl;
  // Links that create something are not followed: a new note would be stored at once, and a notice only opens what
  // there is.
  const isForNewItem = readAppLink(link)?.isForNewItem;
  if (!isForNewItem && (await services.get(launchTargetsKey).value?.handleDeepLink(link))) return true;
  const problem = await openPage(services, link);
  if (problem !== null) services.get(toastCenterKey).showOverlayToast(problem);
  return problem === null;
}

async function openPage(services: Services, link: string): Promise<string | null> {
  // The second argument also lets a link without a scheme be parsed, which is then refused with another text.
  if (!URL.canParse(link, 'app:/')) return '活动链接无效';
  if (!/^https:/i.test(link)) return '暂不支持打开该活动链接';
  const { links } = services.get(deviceKey);
  return (await links.open(link).catch(() => false)) ? null : '无法打开活动页面';
}

export function reportNotice(
  services: Services,
  event: 'ad_impression' | 'ad_click',
  { id, slotId, jumpUrl }: RemoteAdSlot,
): void {
  const parameters: UsageParameters = { slot: slotId, slot_id: slotId, ad_id: id, jump_url: jumpUrl };
  services.get(usageEventsKey).record(event, parameters);
}
