/*
 * Fills the entry points of the assistant, the task breakdown and the review of found items with
 * functions that import their code on the first call. It also looks for a copied text whenever the
 * app or its window comes back. What those parts want to show on the home page is kept in two
 * states and rendered here.
 */
import { type ReactNode, useContext, useEffect, useLayoutEffect, useState } from 'react';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { type FoundItemsReview, foundItemsReviewKey } from '../../events/operations/found_items_review.ts';
import { taskBreakdownKey } from '../../todos/breakdown/task_breakdown.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';

/** Connects the home page with the assistant, whose code is fetched when it is first opened. */
export function AssistantHost() {
  const services = useContext(ServicesContext);
  const [overlay, setOverlay] = useState<ReactNode>(null);
  const [offer, setOffer] = useState<ReactNode>(null);
  // A layout effect runs before the browser paints, so the entry points are in place before the
  // user can press anything.
  useLayoutEffect(() => {
    services.get(assistantEntryKey).showAIPopover = async (request = {}) => {
      const { showAIPopover } = await import('./show_ai_popover.tsx');
      await showAIPopover(services, request);
    };
    // The fetched code draws through `setOverlay`, so what it shows lives in this host.
    services.get(assistantEntryKey).speakWhileHeld = async press => {
      const { askWhileHeld } = await import('../input/held_speech.tsx');
      await askWhileHeld(services, press, setOverlay);
    };
    services.get(taskBreakdownKey).reviewSteps = async (todo, options) => {
      const { showTaskBreakdown } = await import('../breakdown/show_task_breakdown.tsx');
      await showTaskBreakdown(services, todo, options);
    };
    // A repeated import gives the module that is already loaded, so only the first review waits
    // for it.
    const review = async () => (await import('../review/review_found_items.tsx')).foundItemsReview(services);
    Object.assign(services.get(foundItemsReviewKey), {
      reviewEvents: async events => (await review()).reviewEvents(events),
      reviewTodos: async todos => (await review()).reviewTodos(todos),
    } satisfies FoundItemsReview);
  }, [services]);
  useEffect(() => {
    const look = async () => {
      // Asked before the imports, so nothing is fetched while the setting is off.
      if (!services.get(appSettingsKey).autoWatchClipboard) return;
      const { clipboardOffers } = await import('../offers/clipboard_offers.ts');
      const { ClipboardOffer } = await import('../offers/clipboard_offer.tsx');
      // The card can be mounted before the look, as it renders nothing until there is an offer.
      setOffer(<ClipboardOffer />);
      await clipboardOffers(services).look();
    };
    // The app's moments do not tell of a window that was only behind others.
    window.addEventListener('focus', look);
    // One return may call `look` twice, through the focus and through this moment. The second
    // finds the text among those already offered and changes nothing.
    const leave = services.get(appMomentsKey).join('ClipboardOffers', { back: look });
    // Both ways of listening must end together, or an unmounted host would go on looking.
    return () => {
      window.removeEventListener('focus', look);
      leave();
    };
  }, [services]);
  return (
    <>
      {overlay}
      {offer}
    </>
  );
}
