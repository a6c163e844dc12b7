import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { CalendarPage } from './calendar_page.tsx';

export const screen: RegisteredScreen = {
  title: '月视图',
  views: { 月份: () => <div style={{ height: '100dvh' }}><CalendarPage /></div> },
};
