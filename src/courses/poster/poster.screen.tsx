/*
 * Shows the timetable poster in the gallery in many looks, and the export page itself. The poster
 * views go through `Posters`, which lays a few changed options over the defaults and draws them
 * all with the same sample week. The export view instead takes the current timetable from the
 * course manager and waits until there is one.
 */
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { courseManagerKey } from '../data/course_manager.ts';
import { sampleTerm, twelvePeriods } from '../grid/course_grid.screen.tsx';
import { CourseExportPage } from './course_export_sheet.tsx';
import { defaultPosterOptions, type PosterOptions } from './export_options.ts';
import { PosterPreview } from './poster_preview.tsx';

const layouts = ['standard', 'academic', 'compact', 'cards'] as const;
const themes = ['blue', 'green', 'warm', 'violet', 'coral', 'indigo', 'cyan', 'rose'] as const;
const fontSizes = ['small', 'standard', 'large', 'extraLarge'] as const;
const weekdays = new Set([1, 2, 3, 4, 5]);

export const screen: RegisteredScreen = {
  title: '课程表海报',
  views: {
    导出: () => <ExportOfDemo />,
    横版: () => <Posters all={layouts.map(layout => ({ layout, showDates: true }))} />,
    竖版: () => <Posters all={layouts.map(layout => ({ layout, orientation: 'portrait' }))} />,
    // Eight themes go round four layouts, so each layout appears twice: `coral`, at index 4, gets
    // `standard` again. The remainder is 0 to 3, so the fallback is never used.
    配色: () => (
      <Posters
        all={themes.map((theme, at) => ({ theme, layout: layouts[at % 4] ?? 'standard', weekdays }))}
      />
    ),
    字号: () => <Posters all={fontSizes.map(fontSize => ({ fontSize }))} />,
    十二节: () => <Posters all={[{ weekdays }, { orientation: 'portrait' }]} hasTimes={false} />,
    无色: () => <Posters all={layouts.map(layout => ({ layout, showCourseColors: false, weekdays }))} />,
  },
};

/**
 * Entries of `all` must differ in more than their weekdays. Their JSON is the React key, and a set
 * turns into `{}` there.
 */
interface PostersProps {
  readonly all: readonly Partial<PosterOptions>[];
  readonly hasTimes?: boolean;
}

function Posters({ all, hasTimes = true }: PostersProps) {
  // Passing undefined is the same as leaving the argument out, so `sampleTerm` falls back on its
  // own periods.
  const { term, lessonsBetween } = sampleTerm(1, hasTimes ? undefined : twelvePeriods);
  const named = term.copyWith({ name: '2026 秋季学期 · 计算机科学与技术 3 班' });
  // Fourteen days on is the start of the third week.
  const weekStart = term.firstWeekStart.addDays(14);
  const lessons = lessonsBetween(weekStart, weekStart.addDays(6));
  return (
    <main
      style={{
        display: 'grid',
        gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 590px), 1fr))',
        gap: 12,
        padding: 12,
      }}
    >
      {all.map(options => (
        <PosterPreview
          key={JSON.stringify(options)}
          {...{ term: named, weekStart, lessons }}
          options={{ ...defaultPosterOptions, ...options }}
        />
      ))}
    </main>
  );
}

/** The export of the examples, once they are loaded. */
function ExportOfDemo() {
  const courses = useService(courseManagerKey);
  // Listening to the revision lets the view draw again when the courses change. Until there is a
  // current timetable, the main element stays empty.
  useNotifier(courses.revision);
  const term = courses.currentTimetable;
  const weekStart = term?.firstWeekStart.addDays(14);
  return (
    <main style={{ height: '100dvh', maxWidth: 1180, margin: 'auto' }}>
      {term && weekStart && <CourseExportPage input={{ term, weekStart }} />}
    </main>
  );
}
