/*
 * Shows a widget filled with sample content, at the proportions of its size, and mounts it only
 * near the visible area. `useNear` watches the empty place with an `IntersectionObserver`, and its
 * answer decides whether `SampleWidget` exists. That component joins the sample content with the
 * user's theme and the colour scheme of the system, and hands both to the same `WidgetView`
 * whatever the kind.
 */
import useMediaQuery from '@mui/material/useMediaQuery';
import { type CSSProperties, type RefCallback, useCallback, useMemo, useState } from 'react';
import { flushSync } from 'react-dom';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { dayLabelsKey } from '../../../calendar_core/festivals/day_labels.ts';
import { whenIdle } from '../../../ui_common/scroll/when_idle.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { useToday } from '../../../ui_common/state/use_today.tsx';
import { sampleWidgetContent } from '../kinds/samples/sample_widget_content.ts';
import type { WidgetKind, WidgetSize } from '../kinds/widget_content.ts';
import { widgetSizes } from '../kinds/widget_sizes.ts';
import { WidgetView } from '../kinds/widget_view.tsx';
import styles from './widget_preview.module.css';

interface WidgetPreviewProps {
  readonly kind: WidgetKind;
  readonly size: WidgetSize;
}

/**
 * A widget with examples in it, as it would look on a desktop. Only its place is drawn while it is far out of sight.
 */
export function WidgetPreview({ kind, size }: WidgetPreviewProps) {
  const [isNear, watch] = useNear();
  const { width, aspectRatio } = widgetSizes[size];
  // The place has its measures even while empty, so the list doesn't jump when a widget appears.
  // Widths become `rem` and follow the root font size: 320 gives 20rem.
  const place = { '--width': `${width / 16}rem`, '--ratio': aspectRatio } as CSSProperties;
  return (
    <div className={styles.ground}>
      <div ref={watch} className={styles.place} style={place} inert>
        {isNear && <SampleWidget kind={kind} size={size} />}
      </div>
    </div>
  );
}

function SampleWidget({ kind, size }: WidgetPreviewProps) {
  const settings = useService(appSettingsKey);
  // Listens to the settings, so a new theme shows in previews that are already drawn.
  const { theme } = useNotifier(settings.settingsChanges, () => settings.widgetAppearance);
  // `noSsr` gives the real answer on the first render. Without it, a dark system would first get a
  // light widget.
  const systemDark = useMediaQuery('(prefers-color-scheme: dark)', { noSsr: true });
  const labels = useService(dayLabelsKey);
  const { epochDay } = useToday();
  // The time comes from the day number, not from the clock, so the examples stay the same until
  // the day, kind, size or labels change.
  const content = useMemo(
    () => sampleWidgetContent(kind, { now: DateTime.ofEpochDay(epochDay), size, labels }),
    [kind, epochDay, size, labels],
  );
  return <WidgetView {...{ content, size, theme, systemDark }} />;
}

/** Whether an element is in sight or about to be. The second value is its `ref`. */
function useNear(): [boolean, RefCallback<HTMLElement>] {
  const [isNear, setNear] = useState(false);
  // The empty dependency list keeps this function the same between renders. A new one each time
  // would make React detach the ref and start another observer after every render.
  const watch = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    // Does nothing until the first idle task is planned, so it can be called at any time.
    let cancel = () => {};
    const observer = new IntersectionObserver(
      entries => {
        // Drops a change that is still waiting. In a quick scroll past the place only the last
        // state counts, and the widget isn't mounted just to be removed.
        cancel();
        // One call can bring several entries for the element; the last is the newest.
        const { isIntersecting } = entries.at(-1) ?? {};
        // Drawn when there is time: several in one frame would hold up the scrolling.
        cancel = whenIdle(() => flushSync(() => setNear(isIntersecting === true)));
      },
      { scrollMargin: '600px 0px' },
    );
    observer.observe(element);
    // React runs this when the element goes away. The waiting task has to be cancelled as well, or
    // it would set state after the unmount.
    return () => {
      cancel();
      observer.disconnect();
    };
  }, []);
  return [isNear, watch];
}
