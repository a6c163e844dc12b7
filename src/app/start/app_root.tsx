import Button from '@mui/material/Button';
import { RemindersHost } from '../../reminders/ringing/reminders_host.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { HomePage } from '../shell/home_page.tsx';
import type { AppRootState } from './app_root.ts';
import { NoticePage } from './notice_page.tsx';

const fetchConsentPage = async () => (await import('./welcome_consent_page.tsx')).WelcomeConsentPage;

export function AppRoot({ root }: { readonly root: AppRootState }) {
  const firstPage = useNotifier(root, () => root.firstPage);
  const isBusy = firstPage === 'busyConsent';
  const ConsentPage = useFetched(fetchConsentPage, isBusy || firstPage === 'consent');
  switch (firstPage) {
    case 'home':
      return (
        <>
          <HomePage />
          <RemindersHost />
        </>
      );
    case 'cover':
      // The page's own colour, until there is something to see.
      return null;
    case 'elsewhere':
      return (
        <NoticePage
          title="Corvel日历已在另一个窗口中打开"
          text="在这里继续时，那个窗口会先保存您的内容，然后停下来。"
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
      return <NoticePage title="已退出Corvel日历" text="没有保存您的任何内容，可以关闭这个窗口了。" />;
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
