import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { AppearancePage } from './appearance_page.tsx';
import { HomePage } from './home_page.tsx';

export const screen: RegisteredScreen = {
  title: '主页',
  views: {
    主页: () => <HomePage />,
    外观: () => <AppearancePage />,
  },
};
