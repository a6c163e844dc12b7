/*
 * Wraps the app in its services, its theme and the registered pages, and mounts the hosts for what
 * appears on top. The opened pages are drawn beside `children`, under the same three providers.
 * The remaining hosts are outside the context of registered pages, but still get the services and
 * the theme.
 */
import type { ReactNode } from 'react';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { PresenterHost } from '../../ui_common/dialogs/presenter_host.tsx';
import { DragHost } from '../../ui_common/drag/drag_host.tsx';
import { FeedbackHost } from '../../ui_common/feedback/feedback_host.tsx';
import { LoadingOverlayHost } from '../../ui_common/feedback/loading_overlay_host.tsx';
import { KeptFocus } from '../../ui_common/keyboard/keep_focus.tsx';
import { AppThemeProvider } from '../../ui_common/look/app_theme_provider.tsx';
import { KeyedPagesContext } from '../../ui_common/pages/keyed_page.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { OpenedPages } from '../shell/opened_pages.ts';
import { OpenedPagesHost } from '../shell/opened_pages.tsx';
import { keyedPages } from '../shell/pages.tsx';

interface AppFrameProps {
  readonly services: Services;
  readonly pages: OpenedPages;
  readonly children: ReactNode;
}

/** The frame around every page of the app: its services, the chosen colours, and all that opens over it. */
export function AppFrame({ services, pages, children }: AppFrameProps) {
  // Taken from the prop, since this component provides the services context itself and so lies
  // outside it.
  const settings = services.get(appSettingsKey);
  // Draws the frame anew when the theme's revision changes. The theme values below are plain reads
  // of the settings, so without this line a new choice of colours would wait for some other
  // render.
  useNotifier(settings.themeRevision);
  return (
    <ServicesContext value={services}>
      <AppThemeProvider
        imageThemeKey={settings.imageThemeKey}
        colorPresetKey={settings.colorPresetKey}
        themeMode={settings.themeMode}
      >
        <KeyedPagesContext value={keyedPages}>
          {children}
          <OpenedPagesHost pages={pages} />
        </KeyedPagesContext>
        <PresenterHost />
        <DragHost />
        <LoadingOverlayHost />
        <FeedbackHost />
        <KeptFocus />
      </AppThemeProvider>
    </ServicesContext>
  );
}
