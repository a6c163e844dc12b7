/*
 * Registers two views of the calculator for the gallery, as a page and embedded as a tab, each in
 * a container as high as the viewport.
 */
import type { CSSProperties } from 'react';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { DateCalculatorPage } from './date_calculator_page.tsx';

const page: CSSProperties = { height: '100dvh' };

export const screen: RegisteredScreen = {
  title: '日期计算',
  views: {
    页面: () => (
      <main style={page}>
        <DateCalculatorPage />
      </main>
    ),
    标签页: () => (
      <main style={page}>
        <DateCalculatorPage embedded />
      </main>
    ),
  },
};
