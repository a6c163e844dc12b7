/*
 * Registers the consent page and both legal texts for the gallery, each drawn without a running
 * app.
 */
import { Agreement, PrivacyPolicy } from '../../settings/frame/about/legal_text.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { WelcomeConsentPage } from './welcome_consent_page.tsx';

export const screen: RegisteredScreen = {
  title: '首次启动',
  views: {
    // Both answers do nothing here, so pressing a button leaves the page as it is.
    许可: () => <WelcomeConsentPage isBusy={false} onAccept={() => {}} onDecline={() => {}} />,
    用户协议: () => <Agreement />,
    隐私政策: () => <PrivacyPolicy />,
  },
};
