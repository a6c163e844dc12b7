/*
 * Opens a widget in a window of fitting size and keeps it up to date there. The content comes from
 * OpenWidgetState, while the theme is read from the settings and the device's colour scheme. A
 * press goes the other way, as a link to the app's launch targets.
 */
import useMediaQuery from '@mui/material/useMediaQuery';
import { useContext, useEffect } from 'react';
import { launchTargetsKey } from '../../../app_state/launch_targets.ts';
import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { openOwnWindow } from '../../../ui_common/own_window/open_own_window.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { textMeasureKey } from '../../../ui_common/text_measure/text_measure.ts';
import type { WidgetKind, WidgetSize, WidgetTarget } from '../kinds/widget_content.ts';
import { widgetSizes } from '../kinds/widget_sizes.ts';
import { WidgetView } from '../kinds/widget_view.tsx';
import { handOverWidget } from './hand_over_widget.tsx';
import { OpenWidgetState } from './open_widget.ts';
import { widgetTapUrl } from './widget_tap_url.ts';

/** Opens a widget in a small window, in place of the one that is open. Only a press may do that. */
export async function openWidgetWindow(
  services: Services,
  kind: WidgetKind,
  size: WidgetSize,
): Promise<void> {
  const { textScale } = services.get(textMeasureKey);
  const { width, aspectRatio } = widgetSizes[size];
  await openOwnWindow(services, <WidgetWindow {...{ kind, size }} />, {
    title: 'Corvel日历',
    width: Math.round(width * textScale),
    height: Math.round((width * textScale) / aspectRatio),
  });
}

interface WidgetWindowProps {
  readonly kind: WidgetKind;
  readonly size: WidgetSize;
}

function WidgetWindow({ kind, size }: WidgetWindowProps) {
  const services = useContext(ServicesContext);
  const { content } = useViewState(OpenWidgetState, { services, kind, size });
  // The effect returns the cancel function, so the note is given up when the widget goes away and
  // joined anew when its kind or size changes.
  useEffect(() => handOverWidget(services, kind, size), [services, kind, size]);
  const settings = services.get(appSettingsKey);
  const { theme } = useNotifier(settings.settingsChanges, () => settings.widgetAppearance);
  // Without noSsr the first render would report no match, and a dark device would briefly see the
  // light look.
  const systemDark = useMediaQuery('(prefers-color-scheme: dark)', { noSsr: true });
  const open = (target: WidgetTarget) => {
    window.focus();
    // While no launch target is set, a press does no more than ask for the focus.
    void services.get(launchTargetsKey).value?.handleWidgetOpenUrl(widgetTapUrl(target));
  };
  // Null content, as after the start of a sign-out, leaves the window empty.
  return content && <WidgetView {...{ content, size, theme, systemDark }} onOpen={open} fillsWindow />;
}
