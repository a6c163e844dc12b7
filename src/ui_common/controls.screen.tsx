import type { RegisteredScreen } from './gallery/registered_screen.ts';

export const screen: RegisteredScreen = {
  title: '控件',
  views: {},
};
