import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { AppThemeProvider } from '../look/app_theme_provider.tsx';
import { addSheet, textOfSheet } from '../look/control_styles.tsx';
import { ServicesContext } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import styles from './own_window.module.css';

interface OwnWindowOptions {
  readonly title: string;
  /** In pixels. */
  readonly width: number;
  readonly height: number;
}

/** Not all browsers have such windows. */
export function areOwnWindowsOffered(): boolean {
  return 'documentPictureInPicture' in window;
}

let endLast: Cancel = () => {};

/**
 * Shows a part of the app in a small window that stays above all others, also while the app is minimised. There is one at
 * a time, and it closes with the app. Only a press may open it. What is pressed there can bring the app forward by
 * `window.focus()`.
 */
export async function openOwnWindow(
  services: Services,
  contentOf: (own: Window) => ReactNode,
  { title, ...size }: OwnWindowOptions,
): Promise<void> {
  const own = await window.documentPictureInPicture.requestWindow(size);
  // The browser does not tell a window when another takes its place.
  endLast();
  const page = own.document;
  page.title = title;
  page.documentElement.lang = document.documentElement.lang;
  const endStyles = shareStyleSheets(page);
  const place = page.createElement('div');
  place.className = styles.page ?? '';
  page.body.append(place);
  // A root of its own: what fails there leaves the app alone.
  const root = createRoot(place);
  root.render(
    <OwnPage services={services} page={page}>
      {contentOf(own)}
    </OwnPage>,
  );
  // Another window has the data then.
  const leave = services.get(appMomentsKey).join('OwnWindow', { closed: () => own.close() });
  endLast = () => {
    leave();
    root.unmount();
    endStyles();
  };
  own.addEventListener('pagehide', endLast);
}

interface OwnPageProps {
  readonly services: Services;
  readonly page: Document;
  readonly children: ReactNode;
}

function OwnPage({ services, page, children }: OwnPageProps) {
  const settings = services.get(appSettingsKey);
  useNotifier(settings.themeRevision);
  const { imageThemeKey, colorPresetKey, themeMode } = settings;
  return (
    <ServicesContext value={services}>
      <AppThemeProvider {...{ page, imageThemeKey, colorPresetKey, themeMode }}>{children}</AppThemeProvider>
    </ServicesContext>
  );
}

/** Those that are there, and those that come with what is fetched later. */
function shareStyleSheets(page: Document): Cancel {
  for (const sheet of document.styleSheets) addSheet(page, textOfSheet(sheet));
  const follow = ({ target }: Event) => {
    if (target instanceof HTMLLinkElement && target.sheet) addSheet(page, textOfSheet(target.sheet));
  };
  // Such events do not bubble.
  document.head.addEventListener('load', follow, { capture: true });
  return () => document.head.removeEventListener('load', follow, { capture: true });
}
