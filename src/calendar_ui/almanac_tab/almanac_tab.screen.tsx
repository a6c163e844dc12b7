/*
 * Shows the month page in the gallery, within a definite height that it can fill.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { AlmanacHomePage } from './almanac_home_page.tsx';

export const screen: RegisteredScreen = {
  title: '月历',
  views: {
    月历: () => (
      <main style={{ height: '100dvh' }}>
        <AlmanacHomePage />
      </main>
    ),
  },
};
