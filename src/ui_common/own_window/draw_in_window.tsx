import type { ReactNode } from 'react';
import { createRoot } from 'react-dom/client';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { StrayPresses } from '../feedback/stray_presses.tsx';
import { KeptFocus } from '../keyboard/keep_focus.tsx';
import { AppThemeProvider } from '../look/app_theme_provider.tsx';
import { PageWindowContext } from '../look/use_screen.tsx';
import { ServicesContext } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import styles from './own_window.module.css';
import { ownWindows } from './own_windows.tsx';
import { shareStyles } from './share_styles.tsx';

/** The classes by which views ask what an event is and where it comes from. */
const askedKinds = ['Element', 'HTMLElement', 'HTMLInputElement', 'InputEvent', 'PointerEvent'] as const;

/**
 * Shows a part of the app in an empty window that it has opened. Both close together. The result takes it out again,
 * which also happens when the window closes.
 */
export function drawInWindow(services: Services, own: Window, title: string, content: ReactNode): Cancel {
  const page = own.document;
  page.title = title;
  page.documentElement.lang = document.documentElement.lang;
  const icon = document.querySelector('link[rel=icon]');
  if (icon) page.head.append(page.importNode(icon));
  adoptKinds(page);
  const endStyles = shareStyles(page);
  const place = page.createElement('div');
  place.className = styles.page ?? '';
  page.body.append(place);
  // The window has a root of its own: what fails there leaves the app alone.
  const root = createRoot(place);
  root.render(
    <OwnPage services={services} own={own}>
      {content}
    </OwnPage>,
  );
  ownWindows.value = [...ownWindows.value, own];

  const close = () => own.close();
  // The small window closes as well when another window of the app takes over the data.
  const leave = services.get(appMomentsKey).join('OwnWindow', { closed: close });
  window.addEventListener('pagehide', close);
  const end = () => {
    if (!ownWindows.value.includes(own)) return;
    ownWindows.value = ownWindows.value.filter(other => other !== own);
    window.removeEventListener('pagehide', close);
    leave();
    root.unmount();
    endStyles();
  };
  own.addEventListener('pagehide', end);
  return end;
}

interface OwnPageProps {
  readonly services: Services;
  readonly own: Window;
  readonly children: ReactNode;
}

function OwnPage({ services, own, children }: OwnPageProps) {
  const settings = services.get(appSettingsKey);
  useNotifier(settings.themeRevision);
  const { imageThemeKey, colorPresetKey, themeMode } = settings;
  return (
    <ServicesContext value={services}>
      <PageWindowContext value={own}>
        <AppThemeProvider {...{ page: own.document, imageThemeKey, colorPresetKey, themeMode }}>
          {children}
          <KeptFocus />
          <StrayPresses />
        </AppThemeProvider>
      </PageWindowContext>
    </ServicesContext>
  );
}

/**
 * Lets the app's code recognise elements and events of another window, which has classes of its own such as `Element`.
 */
function adoptKinds({ defaultView }: Document): void {
  for (const kind of askedKinds) {
    if (defaultView) Object.setPrototypeOf(defaultView[kind].prototype, window[kind].prototype);
  }
}
