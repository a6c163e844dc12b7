/*
 * Registers the timetable page in the gallery, within a main element as tall as the viewport.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { TimetablePage } from './timetable_page.tsx';

export const screen: RegisteredScreen = {
  title: '课程表页面',
  views: {
    课程表: () => (
      <main style={{ height: '100dvh' }}>
        <TimetablePage />
      </main>
    ),
  },
};
