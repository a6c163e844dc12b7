/*
 * Shows what a file holds beside a preview of its first week, lets the user choose where it goes,
 * and hands the result to whoever opened the page. CourseFileImportSheet keeps the chosen mode,
 * the busy flag and the reason against merging; the component draws these and passes choices and
 * the confirmation back to it. The answer travels through onClosed: null from the handler for
 * leaving, or the outcome once the file is stored.
 */
import AddBoxOutlined from '@mui/icons-material/AddBoxOutlined';
import DownloadDoneRounded from '@mui/icons-material/DownloadDoneRounded';
import MergeRounded from '@mui/icons-material/MergeRounded';
import TableChartOutlined from '@mui/icons-material/TableChartOutlined';
import { useContext, useEffect } from 'react';
import { FormSection } from '../../form_parts/fields/form_section.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { ImportedTimetable } from '../files/imported_timetable.ts';
import { defaultPosterOptions } from '../poster/export_options.ts';
import { PosterPreview } from '../poster/poster_preview.tsx';
import { PreviewPage } from '../poster/preview_page.tsx';
import styles from './course_file_import_sheet.module.css';
import { type CourseFileImportMode, CourseFileImportSheet } from './course_file_import_sheet.ts';
import type { CourseFileImportInput } from './open_course_file_import.ts';

/**
 * The Record over CourseFileImportMode makes the compiler demand a text for a mode that is added
 * later.
 */
const descriptions: Readonly<Record<CourseFileImportMode, string>> = {
  newTimetable: '完整创建一个新学期；如果名称已存在，会自动添加“导入”后缀。',
  mergeCurrent: '按“课程名称 + 任课教师”合并，已有上课规则不会重复创建。',
};

/** What a file holds, and where it is to go. */
export function CourseFileImportPage({ input }: { readonly input: CourseFileImportInput }) {
  const { file, fileName, onClosed } = input;
  const sheet = useViewState(CourseFileImportSheet, { services: useContext(ServicesContext), file });
  const frame = usePageFrame();
  const { mode, mergeBlockReason, isImporting } = sheet;

  // importCourseFile awaits an answer, so leaving without an import has to give one too. Null
  // makes it end there, with no success toast and no usage event.
  useEffect(
    () =>
      frame.beforeLeaving(async () => {
        // This comes before the true that lets the page go.
        onClosed(null);
        return true;
      }),
    [frame, onClosed],
  );

  async function confirm(): Promise<void> {
    // On null the page stays open with the same file and mode. The sheet has shown a toast for a
    // refusal or a failure, so the user can choose the other mode or try again.
    const outcome = await sheet.confirmCourseFileImport();
    if (!outcome) return;
    frame.close();
    onClosed(outcome);
  }

  // The choice to merge is enabled just while mergeBlockReason is empty, and the reason itself
  // appears below the buttons. The sheet updates when the courses change, so a merge that was
  // chosen earlier can become blocked; confirmCourseFileImport therefore checks the reason again.
  return (
    <PreviewPage
      title="导入课程表"
      action={{
        ...{ label: '确认导入', icon: <DownloadDoneRounded />, busyLabel: '导入中', isBusy: isImporting },
        run: confirm,
      }}
      preview={<PosterPreview term={file.timetable} options={defaultPosterOptions} {...sheet.firstWeek} />}
    >
      <header className={styles.file}>
        <TableChartOutlined />
        <h2>{file.timetable.name}</h2>
        <p>{fileName}</p>
      </header>
      <FileContents file={file} />
      <FormSection title="导入方式">
        <SegmentedButtonGroup
          label="导入方式"
          equalWidths
          expand
          height={36}
          options={[
            { value: 'newTimetable', label: '新建学期', icon: AddBoxOutlined },
            {
              ...{ value: 'mergeCurrent', label: '合并当前', icon: MergeRounded },
              enabled: mergeBlockReason === '',
            },
          ]}
          value={mode}
          onChange={value => sheet.chooseMode(value as CourseFileImportMode)}
        />
        <p className={styles.text}>{descriptions[mode]}</p>
        {mergeBlockReason && <p className={styles.warning}>{mergeBlockReason}</p>}
      </FormSection>
      {file.warnings.length > 0 && (
        <section className={styles.warnings}>
          <h3>需要留意</h3>
          <ul>
            {file.warnings.map(warning => (
              <li key={warning}>{warning}</li>
            ))}
          </ul>
        </section>
      )}
    </PreviewPage>
  );
}

function FileContents({ file }: { readonly file: ImportedTimetable }) {
  const { timetable, courses, exceptions } = file;
  // Rules are counted over all courses: two courses with 2 and 3 meetings give 5, and a file
  // without courses gives 0.
  const rules = courses.reduce((count, { meetings }) => count + meetings.length, 0);
  // The labels serve as React keys below, so they must differ from one another.
  const rows = [
    ['开学日期', timetable.termStart.formatDateKey()],
    ['学期周数', `${timetable.totalWeeks} 周`],
    ['节次时间', `${timetable.periods.length} 个`],
    ['课程', `${courses.length} 门`],
    ['上课规则', `${rules} 条`],
    ['调课 / 停课', `${exceptions.length} 条`],
  ];
  return (
    <dl className={styles.contents}>
      {rows.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
