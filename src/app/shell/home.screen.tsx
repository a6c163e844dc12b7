/*
 * Registers the home page as a gallery screen with one view.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { HomePage } from './home_page.tsx';

export const screen: RegisteredScreen = {
  title: '主页',
  views: {
    主页: () => <HomePage />,
  },
};
