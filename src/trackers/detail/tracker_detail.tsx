/*
 * Shows an opened tracker inside another view, with a header above and a switch between its
 * records and its charts. One `TrackerDetailState` feeds the header, the records and the summary
 * below the charts, while the charts themselves get only the tracker's name. The header measures
 * its own width on the page and lays itself out from that, so it fits a narrow column as well as a
 * wide one.
 */
import BarChartRounded from '@mui/icons-material/BarChartRounded';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import { type ReactNode, useContext, useState } from 'react';
import { measureButtonSegments } from '../../ui_common/segments/button_segments.ts';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useTouchScreen } from '../../ui_common/segments/use_touch_screen.tsx';
import { KeptPanel } from '../../ui_common/split/kept_panel.tsx';
import { useBox } from '../../ui_common/split/use_box.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import { isWideHeader, layOutHeader } from './detail_header_layout.ts';
import { DetailMenuButton } from './detail_menu_button.tsx';
import { OverviewSection } from './overview/overview_section.tsx';
import { RecordsView } from './records_view.tsx';
import { TrackerCharts } from './tracker_charts.tsx';
import styles from './tracker_detail.module.css';
import { type TrackerDetailProps, TrackerDetailState } from './tracker_detail.ts';
import { StarAndLock, TagButton } from './tracker_marks.tsx';
import { TrackerTitle } from './tracker_title.tsx';

/**
 * `services` is left out because it is taken from the context, not from the caller.
 */
interface EmbeddedDetailProps extends Omit<TrackerDetailProps, 'services'> {
  /** A button before the name, such as the way back to the list. */
  readonly leading?: ReactNode;
}

/**
 * `as const` keeps the values as literals, from which `DetailView` is derived. A view added here
 * appears in the switch, but also needs a panel of its own in `OpenedDetail`.
 */
const views = [
  { value: 'entries', label: '追踪详情', tooltip: '追踪详情', icon: FormatListBulletedRounded },
  { value: 'charts', label: '图表统计', tooltip: '图表统计', icon: BarChartRounded },
] as const;
type DetailView = (typeof views)[number]['value'];

/** An opened tracker beside the list or, where there is room for one of them, in its place. */
export function TrackerDetail(props: EmbeddedDetailProps) {
  // The key lets another tracker begin at its top.
  return <OpenedDetail key={props.name} {...props} />;
}

/**
 * Takes `leading` out first, as it concerns the header alone; the other props go to the state.
 */
function OpenedDetail({ leading, ...props }: EmbeddedDetailProps) {
  const services = useContext(ServicesContext);
  const detail = useViewState(TrackerDetailState, { services, ...props });
  // Lives as long as this component, so the key in `TrackerDetail` makes another tracker begin
  // with its records, even if the charts were open before.
  const [view, setView] = useState<DetailView>('entries');
  return (
    <section className={styles.detail} aria-label={detail.item.name}>
      <DetailHeader detail={detail} leading={leading} view={view} onViewChange={setView} />
      <KeptPanel visible={view === 'entries'}>
        <RecordsView detail={detail} />
      </KeptPanel>
      <KeptPanel visible={view === 'charts'}>
        <TrackerCharts name={detail.item.name}>
          {detail.records.length > 0 && <OverviewSection detail={detail} title="全部记录统计" />}
        </TrackerCharts>
      </KeptPanel>
    </section>
  );
}

interface DetailHeaderProps {
  readonly detail: TrackerDetailState;
  readonly leading: ReactNode;
  readonly view: DetailView;
  readonly onViewChange: (view: DetailView) => void;
}

/**
 * Works in two steps: it measures the row and the texts, then lets `layOutHeader` share out the
 * width among title, switch and marks.
 */
function DetailHeader({ detail, leading, view, onViewChange }: DetailHeaderProps) {
  const { item } = detail;
  const text = useTextMeasure();
  // `measure` is attached to the row below, so this is the width of the row, not of the window.
  const [{ width }, measure] = useBox();
  // The same options are measured in `switchWidth` and drawn by `SegmentedButtonGroup`. Were they
  // to differ, the layout would reckon with a switch of another size than the one shown.
  const segments = {
    options: views,
    segmentPadding: isWideHeader(width) ? 10 : 6,
    minSegmentWidth: useTouchScreen() ? 44 : 36,
    equalWidths: true,
    iconOnlyFallback: true,
  };
  // Given to the layout as a function, since the width of the switch depends on the space that the
  // layout offers it.
  const switchWidth = (available: number) => measureButtonSegments(segments, text, available).naturalWidth;
  // The title asks for the width of its name, but for no more than five times the font size of 16.
  // At a text scale of 1, a name 50 pixels wide asks for 50, and one of 300 for 80. The leading
  // button counts as 40, or 0 if there is none.
  const layout = layOutHeader({
    width,
    leadingWidth: leading ? 40 : 0,
    leastTitleWidth: Math.min(Math.ceil(text.width(item.name, 16, 700)), 5 * 16 * text.textScale),
    switchWidth,
  });
  // Without `hasMarks`, star, lock and tag leave the header, and the menu button is told to offer
  // them instead, so they appear in one of the two places. Without `hasBadge`, the title gets a
  // badge size of 0.
  const { gap, titleWidth, hasBadge, badgeSize, hasMarks } = layout;
  return (
    <header className={styles.header}>
      <div ref={measure} className={styles.row} style={{ gap }}>
        <div className={styles.start}>
          <div className={styles.title} style={{ maxWidth: titleWidth }}>
            {leading}
            <TrackerTitle item={item} badgeSize={hasBadge ? badgeSize : 0} />
          </div>
        </div>
        <SegmentedButtonGroup {...segments} label="视图" value={view} onChange={onViewChange} style="tonal" />
        <div className={styles.end}>
          {hasMarks && (
            <>
              <StarAndLock item={item} />
              <TagButton item={item} emptyLabel="标签" />
            </>
          )}
          <DetailMenuButton detail={detail} starAndLock={!hasMarks} tag={!hasMarks} />
        </div>
      </div>
    </header>
  );
}
