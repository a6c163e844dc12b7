import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { UpcomingTabPage } from './upcoming_tab_page.tsx';

export const screen: RegisteredScreen = {
  title: '近期事件',
  views: {
    近期事件: () => (
      <main style={{ minHeight: '100dvh', background: 'var(--cv-surface)' }}>
        <UpcomingTabPage />
      </main>
    ),
  },
};
