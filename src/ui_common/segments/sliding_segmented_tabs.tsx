/*
 * Draws a row of tabs and picks how many labels it shows from the width it has. The controller
 * holds the state: its position comes in through a notifier, places the mark and, rounded, tells
 * the chosen tab. Clicks and keys only call `moveTo`, and the new position then comes back the
 * same way. The layouts depend on the chosen tab, so they are worked out again on each render.
 */
import type { KeyboardEvent } from 'react';
import { Hint } from '../hints/hint.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import { useTextMeasure } from '../text_measure/use_text_measure.tsx';
import { SegmentFace, type SegmentIcon } from './segment.tsx';
import trackStyles from './segment_track.module.css';
import { SegmentTrack } from './segment_track.tsx';
import { labelScale, sumOf, trackPadding } from './segment_widths.ts';
import styles from './sliding_segmented_tabs.module.css';
import type { TabController } from './tab_controller.ts';
import { tabFontSize, tabLayouts } from './tab_segments.ts';
import { useSteadyLayout } from './use_steady_layout.tsx';
import { useTouchScreen } from './use_touch_screen.tsx';

export interface Tab {
  readonly label: string;
  readonly icon?: SegmentIcon;
}

interface SlidingSegmentedTabsProps {
  /** The name of the tabs together, which is read out. */
  readonly label: string;
  readonly controller: TabController;
  readonly tabs: readonly Tab[];
  /** Whether each tab has the width of its content instead of an equal share. Needs icons. */
  readonly sizeByContent?: boolean;
  /** Whether another tab can be chosen. Otherwise the tabs only show which one is. */
  readonly enabled?: boolean;
}

/** The tabs over a page. The mark follows the pages while the user swipes through them. */
export function SlidingSegmentedTabs(props: SlidingSegmentedTabsProps) {
  const { label, controller, tabs, sizeByContent = false, enabled = true } = props;
  const text = useTextMeasure();
  const isTouch = useTouchScreen();
  const position = useNotifier(controller.position);
  // Position 1.4 still counts as tab 1, and 1.5 as tab 2, so label, selection and tab stop change
  // halfway through a swipe while the mark moves gradually.
  const chosen = Math.round(position);

  const { box, available, layout } = useSteadyLayout(
    tabLayouts({ tabs, chosen, sizeByContent, isTouch }, text),
  );
  if (!layout) return null;
  const { labels, widths, neededWidth } = layout;
  // Three tabs of 112 pixels in a box of 200 shrink by (200 - 4) / 336, about 0.58. Before the box
  // is measured, `available` is infinite and the factor stays 1. Only the scale of the labels uses
  // the shrunk widths; the track is given the full ones.
  const shrunk = Math.min(1, (available - 2 * trackPadding) / sumOf(widths));
  const drawnWidths = widths.map(width => width * shrunk);
  const scale = labels === 'all' ? labelScale(tabs, drawnWidths, tabFontSize, text) : 1;

  function chooseByKey(event: KeyboardEvent<HTMLElement>) {
    const last = tabs.length - 1;
    // The arrows wrap around at both ends: left from the first tab leads to the last.
    const targets: Record<string, number> = {
      ArrowLeft: chosen > 0 ? chosen - 1 : last,
      ArrowRight: chosen < last ? chosen + 1 : 0,
      Home: 0,
      End: last,
    };
    const next = targets[event.key];
    // Compares with undefined because 0 is a valid target. Other keys return before
    // `preventDefault`, so they keep their usual effect.
    if (next === undefined || !enabled) return;
    event.preventDefault();
    controller.moveTo(next);
    // Focus has to be moved along, since only the chosen tab has `tabIndex` 0. A tab that still
    // has -1 can take focus from code.
    event.currentTarget.parentElement?.querySelectorAll<HTMLElement>('[role="tab"]')[next]?.focus();
  }

  return (
    <div ref={box} className={`${trackStyles.box} ${styles.scroller}`}>
      <SegmentTrack
        role="tablist"
        label={label}
        widths={widths}
        marked={position}
        className={`${styles.tabs} ${sizeByContent ? styles.byContent : ''}`}
        style={{
          minWidth: labels === 'none' ? neededWidth : undefined,
          fontSize: `${(tabFontSize * scale) / 16}rem`,
        }}
      >
        {tabs.map((tab, index) => {
          const isChosen = index === chosen;
          const hasLabel = labels === 'all' || (labels === 'chosen' && isChosen);
          // The hint carries the name only where the label is not drawn.
          return (
            <Hint key={tab.label} title={hasLabel ? '' : tab.label}>
              <button
                type="button"
                role="tab"
                className={trackStyles.segment}
                aria-label={tab.label}
                aria-selected={isChosen}
                tabIndex={isChosen ? 0 : -1}
                aria-disabled={!enabled && !isChosen}
                onClick={() => enabled && controller.moveTo(index)}
                onKeyDown={chooseByKey}
              >
                <SegmentFace icon={tab.icon} label={hasLabel ? tab.label : ''} />
              </button>
            </Hint>
          );
        })}
      </SegmentTrack>
    </div>
  );
}
