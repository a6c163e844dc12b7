import { type ComponentType, lazy } from 'react';
import { CalendarPage } from '../../calendar_ui/calendar_page/calendar_page.tsx';

const AppearancePage = lazy(async () => ({
  default: (await import('./appearance_page.tsx')).AppearancePage,
}));

/** The page behind each tab. Until a tab has one it shows its name. The first one that people see waits for no file. */
export const tabPages: Readonly<Record<string, ComponentType>> = {
  calendar: CalendarPage,
  settings: AppearancePage,
};

export interface KeyedPage {
  readonly title: string;
  /** Of its dialog in the wide layout; on a phone it fills the screen. */
  readonly width: number;
  readonly height: number;
  readonly Page: ComponentType<{ readonly input: unknown }>;
}

/** What `PageOpener` opens over the home page. */
export const keyedPages: Readonly<Record<string, KeyedPage>> = {
  settings: {
    title: '设置',
    width: 560,
    height: 420,
    Page: AppearancePage,
  },
  agreement: {
    title: '用户协议',
    width: 640,
    height: 680,
    Page: lazy(async () => ({ default: (await import('../start/legal_text.tsx')).Agreement })),
  },
  privacy: {
    title: '隐私政策',
    width: 640,
    height: 680,
    Page: lazy(async () => ({ default: (await import('../start/legal_text.tsx')).PrivacyPolicy })),
  },
};
