/*
 * Draws the one page that the state of the window asks for and passes the user's choices back to
 * that state. The state decides alone which page is first; this code listens to it and redraws.
 * The consent page, the small calendar and the tray are fetched only when their condition holds,
 * and nothing stands in their place until they have arrived.
 */
import Button from '@mui/material/Button';
import { type ComponentType, useCallback, useState } from 'react';
import { flushSync } from 'react-dom';
import { readSmallCalendarAddress } from '../../platform/tray.ts';
import { RemindersHost } from '../../reminders/ringing/reminders_host.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { HomePage } from '../shell/home_page.tsx';
import { moveToMiddle } from '../windows/place_window.tsx';
import type { AppRootState } from './app_root.ts';
import { NoticePage } from './notice_page.tsx';

const fetchConsentPage = async () => (await import('./welcome_consent_page.tsx')).WelcomeConsentPage;

const fetchSmallCalendar = async () => (await import('../windows/own_small_calendar.tsx')).OwnSmallCalendar;

/**
 * Waits until the browser is idle, but three seconds at most, so that fetching the tray does not
 * compete with drawing the home page.
 */
async function fetchTray(): Promise<ComponentType> {
  await new Promise(resolve => requestIdleCallback(resolve, { timeout: 3_000 }));
  return (await import('../windows/tray_host.tsx')).TrayHost;
}

export function AppRoot({ root }: { readonly root: AppRootState }) {
  const firstPage = useNotifier(root, () => root.firstPage);
  const isBusy = firstPage === 'busyConsent';
  // Holds for both consent pages, so the page stays in place when 'consent' turns into
  // 'busyConsent' and only its `isBusy` changes.
  const ConsentPage = useFetched(fetchConsentPage, isBusy || firstPage === 'consent');
  const [isSmall, showMain] = useSmallWindow();
  const Small = useFetched(fetchSmallCalendar, isSmall);
  // The small window gets no tray. Once `showMain` has made it the main one, the condition holds
  // and the tray is fetched then.
  const Tray = useFetched(fetchTray, firstPage === 'home' && !isSmall);
  switch (firstPage) {
    case 'home':
      // `RemindersHost` stands beside the choice between small and large, so it stays mounted when
      // the small window grows into the home page.
      return (
        <>
          {isSmall ? Small && <Small showMain={showMain} /> : <HomePage />}
          <RemindersHost />
          {Tray && <Tray />}
        </>
      );
    case 'cover':
      // Only the page's own colour, until there is something to see.
      return null;
    case 'elsewhere':
      return (
        <NoticePage
          title="Corvel日历已在另一个窗口中打开"
          text="在这里继续时，那个窗口会停下来。对话框里还没填写完的内容，请先在那里保存。"
          action={
            <Button variant="contained" onClick={() => root.takeOver()}>
              在这里继续
            </Button>
          }
        />
      );
    case 'ended':
      return <NoticePage title="Corvel日历已停止运行" text="已保存的内容都在，重新启动后可以继续使用。" />;
    case 'declined':
      return <NoticePage title="已退出Corvel日历" text="没有保存你的任何内容，可以关闭这个窗口了。" />;
    // Left for 'consent' and 'busyConsent'. A new value of `firstPage` needs its own case, or it
    // would show the consent page.
    default:
      return (
        ConsentPage && (
          <ConsentPage
            isBusy={isBusy}
            onAccept={() => root.acceptPolicies()}
            onDecline={() => root.declinePolicies()}
          />
        )
      );
  }
}

/**
 * Whether this is the app's own window in the size of the small calendar, with a function that makes it the main one.
 */
function useSmallWindow(): readonly [isSmall: boolean, showMain: () => void] {
  // The address is read once, at the first drawing; later changes of the address do not make the
  // window small again.
  const [small, setSmall] = useState(() => readSmallCalendarAddress(location.href));
  const showMain = useCallback(() => {
    if (!small) return;
    // The address is changed as well as the state, since a reload reads it again and would bring
    // back the small calendar. Replacing the entry adds no step to the history.
    history.replaceState(history.state, '', '/');
    moveToMiddle(small.mainSize);
    // The home page is drawn at once, since whatever led here opens on it next.
    flushSync(() => setSmall(null));
  }, [small]);
  return [small !== null, showMain];
}
