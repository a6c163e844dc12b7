import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ToolsPage } from './tools_page.tsx';

export const screen: RegisteredScreen = {
  title: '工具箱',
  views: {
    工具箱: () => (
      <main style={{ minHeight: '100dvh', background: 'var(--cv-surface)' }}>
        <ToolsPage />
      </main>
    ),
  },
};
