import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import GridViewRounded from '@mui/icons-material/GridViewRounded';
import { useId, useRef } from 'react';
import { useViewState } from '../state/use_view_state.tsx';
import { useTextMeasure } from '../text_measure/use_text_measure.tsx';
import { RadioSegment } from './segment.tsx';
import { SegmentTrack } from './segment_track.tsx';
import { useTouchScreen } from './use_touch_screen.tsx';
import styles from './view_mode_switch.module.css';
import { type ViewMode, type ViewModeSwitchProps, ViewModeSwitchState } from './view_mode_switch.ts';

/** Switches a page between its list and its grid. */
export function ViewModeSwitch({
  compact = false,
  ...props
}: ViewModeSwitchProps & { readonly compact?: boolean }) {
  const state = useViewState(ViewModeSwitchState, props);
  const isTouch = useTouchScreen();
  const group = useId();
  const anchor = useRef<HTMLDivElement>(null);
  const { mode, onListOptions } = props;
  const listHint = mode === 'list' ? '点击调整摘要或紧凑列表' : '切换到列表，再次点击调整显示方式';
  const width = (isTouch ? 44 : compact ? 32 : 36) * useTextMeasure().textScale;

  function press(pressed: ViewMode) {
    if (anchor.current) void state.press(pressed, anchor.current);
  }

  return (
    <div
      ref={anchor}
      className={`${styles.switch} ${compact ? '' : styles.roomy} ${state.optionsOpen ? styles.open : ''}`}
    >
      <SegmentTrack
        role="radiogroup"
        label="显示方式"
        widths={[width, width]}
        marked={mode === 'list' ? 0 : 1}
        className={styles.track}
      >
        <RadioSegment
          group={group}
          icon={FormatListBulletedRounded}
          label="列表视图"
          labelShown={false}
          trailingIcon={onListOptions && Chevron}
          tooltip={onListOptions && listHint}
          checked={mode === 'list'}
          onChange={() => press('list')}
          onReselect={() => press('list')}
        />
        <RadioSegment
          group={group}
          icon={GridViewRounded}
          label="宫格视图"
          labelShown={false}
          checked={mode === 'grid'}
          onChange={() => press('grid')}
        />
      </SegmentTrack>
    </div>
  );
}

function Chevron({ className }: { readonly className?: string | undefined }) {
  return <ExpandMoreRounded className={`${className} ${styles.chevron}`} />;
}
