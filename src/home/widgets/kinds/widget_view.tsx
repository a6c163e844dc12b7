import { type CSSProperties, type FunctionComponent, useMemo } from 'react';
import type { WidgetTheme } from '../../../app_state/enumerations.ts';
import { cssColor } from '../../../ui_common/look/color.ts';
import { PaletteScope } from '../../../ui_common/look/palette_scope.tsx';
import { useRoom } from '../../../ui_common/split/use_room.tsx';
import { useTextMeasure } from '../../../ui_common/text_measure/use_text_measure.tsx';
import { CourseWidget } from './course/course_widget.tsx';
import { AlmanacWidget } from './days/almanac_widget.tsx';
import { CalendarWidget } from './days/calendar_widget.tsx';
import { ShiftWidget } from './days/shift_widget.tsx';
import { TodayCalendarWidget, TodayWidget } from './days/today_widgets.tsx';
import { InfoWidget } from './info/info_widget.tsx';
import { QuadrantsWidget } from './lists/quadrants_widget.tsx';
import { SpecialDaysWidget } from './lists/special_days_widget.tsx';
import { UpcomingWidget } from './lists/upcoming_widget.tsx';
import { OpenContext } from './parts/press.tsx';
import { MonthAgendaWidget } from './schedule/month_agenda_widget.tsx';
import { MonthScheduleWidget } from './schedule/month_schedule_widget.tsx';
import { ThreeDayWidget } from './schedule/three_day_widget.tsx';
import { WeekWidget } from './schedule/week_widget.tsx';
import type { WidgetContent, WidgetKind, WidgetProps, WidgetSize, WidgetTarget } from './widget_content.ts';
import { widgetSizes } from './widget_sizes.ts';
import { isWidgetThemeDark, widgetAppPalette, widgetPalette } from './widget_theme.ts';
import styles from './widget_view.module.css';

const views: { readonly [Kind in WidgetKind]: FunctionComponent<WidgetProps<Kind>> } = {
  today: TodayWidget,
  todayCalendar: TodayCalendarWidget,
  calendar: CalendarWidget,
  info: InfoWidget,
  upcoming: UpcomingWidget,
  todo: QuadrantsWidget,
  threeDay: ThreeDayWidget,
  week: WeekWidget,
  monthAgenda: MonthAgendaWidget,
  monthSchedule: MonthScheduleWidget,
  course: CourseWidget,
  birthday: SpecialDaysWidget,
  remember: SpecialDaysWidget,
  countdown: SpecialDaysWidget,
  holiday: SpecialDaysWidget,
  arrange: ShiftWidget,
  almanac: AlmanacWidget,
};

interface WidgetViewProps {
  readonly content: WidgetContent;
  readonly size: WidgetSize;
  readonly theme: WidgetTheme;
  readonly systemDark: boolean;
  /** Called with what was pressed. Without it nothing can be pressed. */
  readonly onOpen?: ((target: WidgetTarget) => void) | undefined;
  /** Whether the widget takes all of a window, in place of its usual size. */
  readonly fillsWindow?: boolean;
}

/** Draws a widget as large as it is designed, or smaller where there is less room. */
export function WidgetView(props: WidgetViewProps) {
  const { content, size, theme, systemDark, onOpen = null, fillsWindow = false } = props;
  const isDark = isWidgetThemeDark(theme, systemDark);
  const palette = useMemo(() => widgetAppPalette(theme, isDark), [theme, isDark]);
  const [room, measure] = useRoom();
  const { textScale } = useTextMeasure();
  const { width, aspectRatio } = widgetSizes[size];
  const View = views[content.kind] as FunctionComponent<WidgetProps<WidgetKind>>;
  const variables = {
    // The colour as chosen for the theme. The app's palette would make it stronger.
    '--widget-muted': cssColor(widgetPalette(theme, isDark).muted),
    // The theme for calculations in style sheets: 1 is dark.
    '--widget-dark': isDark ? 1 : 0,
    // Names that the user has given need more room than those of samples.
    '--widget-more': onOpen ? '1.75rem' : '0rem',
    '--widget-scroll': onOpen ? 'auto' : 'hidden',
  };
  const share = room.width / (width * textScale);
  // A larger window shows a larger widget, and a higher one shows more of it.
  const zoom = fillsWindow
    ? Math.min(share, (room.height / (width * textScale)) * aspectRatio)
    : Math.min(share, 1);
  return (
    <div ref={measure} className={fillsWindow ? `${styles.room} ${styles.window}` : styles.room}>
      {/* Not before its size is known, since it is dear to draw. */}
      {zoom > 0 && (
        <div
          className={styles.widget}
          style={{ '--width': `${width / 16}rem`, '--ratio': aspectRatio, zoom } as CSSProperties}
        >
          <PaletteScope palette={palette} className={styles.colours}>
            <div
              className={`${styles.card} ${styles[content.kind] ?? ''}`}
              style={variables as CSSProperties}
            >
              <OpenContext value={onOpen}>
                <View content={content} size={size} />
              </OpenContext>
            </div>
          </PaletteScope>
        </div>
      )}
    </div>
  );
}
