import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import { type ReactNode, useId } from 'react';
import { presenterKey } from '../dialogs/presenter.ts';
import { useService } from '../state/services_context.tsx';
import { useTextMeasure } from '../text_measure/use_text_measure.tsx';
import styles from './adaptive_segmented_control.module.css';
import { adaptiveLayouts } from './adaptive_segments.ts';
import { RadioSegment, SegmentFace, type SegmentIcon } from './segment.tsx';
import trackStyles from './segment_track.module.css';
import { SegmentTrack } from './segment_track.tsx';
import { useSteadyLayout } from './use_steady_layout.tsx';
import { useTouchScreen } from './use_touch_screen.tsx';

export interface SegmentItem<T> {
  readonly value: T;
  readonly label: string;
  readonly icon?: SegmentIcon;
  /** Stands for the choice where there is no room for labels. */
  readonly compactIcon?: SegmentIcon;
  readonly tooltip?: string;
}

interface AdaptiveSegmentedControlProps<T> {
  /** The name of the control, which is read out. */
  readonly label: string;
  readonly value: T;
  readonly items: readonly SegmentItem<T>[];
  readonly onChange: (value: T) => void;
  /** Whether the segments are smaller, for headers that are small themselves. */
  readonly dense?: boolean;
  /** Takes the place of the segments where they do not fit, instead of a menu. */
  readonly compactReplacement?: ReactNode;
}

/**
 * Switches a page between its views. It takes the line that it stands in, aligned as the line is, and makes do with
 * what there is: it tightens, then moves views into a menu.
 */
export function AdaptiveSegmentedControl<T>(props: AdaptiveSegmentedControlProps<T>) {
  const { label, value, items, onChange, dense = false, compactReplacement } = props;
  const presenter = useService(presenterKey);
  const text = useTextMeasure();
  const isTouch = useTouchScreen();
  const group = useId();

  const current = items.findIndex(item => item.value === value);
  const selected = Math.max(0, current);
  const { box, layout } = useSteadyLayout(
    adaptiveLayouts(
      {
        items,
        selected,
        fontSize: dense ? 12 : 13,
        isTouch,
        hasReplacement: compactReplacement !== undefined,
      },
      text,
    ),
  );
  if (items.length === 0 || !layout) return null;

  const { form, shown, widths } = layout;
  const hidden = items.filter((_, index) => !shown.includes(index));

  async function openMenu(button: HTMLElement) {
    const entries = hidden.map(item => ({ ...item, value: item, selected: item.value === value }));
    const options = { width: 160, alignStart: form === 'menu' };
    const picked = await presenter.showAnchoredMenu([{ entries }], button, options);
    if (picked && picked.value !== value) onChange(picked.value);
  }

  return (
    <div ref={box} className={trackStyles.box}>
      {form === 'replacement' ? (
        compactReplacement
      ) : (
        <SegmentTrack
          role={form === 'menu' ? 'group' : 'radiogroup'}
          label={label}
          widths={widths}
          marked={Math.max(0, shown.indexOf(selected))}
          className={dense ? styles.dense : styles.normal}
        >
          {items.map(
            (item, index) =>
              shown.includes(index) && (
                <RadioSegment
                  key={item.label}
                  group={group}
                  icon={form === 'icons' ? item.compactIcon : item.icon}
                  label={item.label}
                  labelShown={form === 'labels'}
                  tooltip={item.tooltip}
                  checked={index === current}
                  onChange={() => onChange(item.value)}
                />
              ),
          )}
          {hidden.length > 0 && (
            <MenuSegment current={form === 'menu' ? items[selected]?.label : undefined} onPress={openMenu} />
          )}
        </SegmentTrack>
      )}
    </div>
  );
}

interface MenuSegmentProps {
  /** The current choice, when the menu holds that too. */
  readonly current: string | undefined;
  readonly onPress: (button: HTMLElement) => void;
}

function MenuSegment({ current, onPress }: MenuSegmentProps) {
  return (
    <button
      type="button"
      className={`${trackStyles.segment} ${current === undefined ? '' : trackStyles.chosen}`}
      aria-haspopup="menu"
      onClick={event => onPress(event.currentTarget)}
    >
      <SegmentFace label={current ?? '更多'} />
      {current !== undefined && <ExpandMoreRounded className={trackStyles.icon} />}
    </button>
  );
}
