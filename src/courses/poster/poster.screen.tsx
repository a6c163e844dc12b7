import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { courseManagerKey } from '../data/course_manager.ts';
import { sampleTerm, twelvePeriods } from '../grid/course_grid.screen.tsx';
import { CourseExportPage } from './course_export_sheet.tsx';
import { defaultPosterOptions, type PosterOptions } from './export_options.ts';
import { PosterPreview } from './poster_preview.tsx';

export const screen: RegisteredScreen = {
  title: '课程表海报',
  views: {
    导出: () => <ExportOfDemo />,
    标准: () => <Sample />,
    标准竖版: () => <Sample orientation="portrait" fontSize="extraLarge" />,
    学院: () => <Sample layout="academic" theme="coral" showDates />,
    学院竖版: () => <Sample layout="academic" theme="green" orientation="portrait" showDates />,
    紧凑: () => <Sample layout="compact" theme="warm" showDates />,
    紧凑竖版: () => <Sample layout="compact" theme="rose" orientation="portrait" showDates />,
    卡片: () => <Sample layout="cards" theme="violet" showDates />,
    卡片竖版: () => <Sample layout="cards" theme="cyan" orientation="portrait" showDates />,
    十二节: () => <Sample hasTimes={false} theme="indigo" weekdays={new Set([1, 2, 3, 4, 5])} />,
    无色: () => <Sample showCourseColors={false} weekdays={new Set([1, 2, 3, 4, 5])} fontSize="small" />,
  },
};

function Sample({ hasTimes = true, ...options }: Partial<PosterOptions> & { readonly hasTimes?: boolean }) {
  const { term, lessonsBetween } = sampleTerm(1, hasTimes ? undefined : twelvePeriods);
  const weekStart = term.firstWeekStart.addDays(14);
  const lessons = lessonsBetween(weekStart, weekStart.addDays(6));
  return (
    <main style={{ padding: 12 }}>
      <PosterPreview
        {...{ weekStart, lessons }}
        term={term.copyWith({ name: '2026 秋季学期 · 计算机科学与技术 3 班' })}
        options={{ ...defaultPosterOptions, ...options }}
      />
    </main>
  );
}

/** Of the examples, once they are loaded. */
function ExportOfDemo() {
  const courses = useService(courseManagerKey);
  useNotifier(courses.revision);
  const term = courses.currentTimetable;
  const weekStart = term?.firstWeekStart.addDays(14);
  return (
    <main style={{ height: '100dvh', maxWidth: 1180, margin: 'auto' }}>
      {term && weekStart && <CourseExportPage input={{ term, weekStart }} />}
    </main>
  );
}
