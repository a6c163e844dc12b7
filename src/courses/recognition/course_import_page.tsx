/*
 * Draws the import of a timetable picture, while the state and the work stay in a
 * CourseImportPage. The view shows progress, a preview or the reason for a failure, depending on
 * that state, and its parts read the same page object and call its methods. The caller hears
 * through onClosed how it ended: with a summary after an import, or with null when the user leaves
 * without one.
 */
import AutoAwesomeRounded from '@mui/icons-material/AutoAwesomeRounded';
import DocumentScannerOutlined from '@mui/icons-material/DocumentScannerOutlined';
import DownloadDoneRounded from '@mui/icons-material/DownloadDoneRounded';
import EditCalendarOutlined from '@mui/icons-material/EditCalendarOutlined';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import PriorityHighRounded from '@mui/icons-material/PriorityHighRounded';
import TuneRounded from '@mui/icons-material/TuneRounded';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import { useContext, useEffect, useState } from 'react';
import type { PickedFile } from '../../platform/files.ts';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { useBlobAddress } from '../../ui_common/picture/use_blob_address.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './course_import_page.module.css';
import { CourseImportPage } from './course_import_page.ts';
import { showCourseManager } from './course_manager_sheet.tsx';
import type { CourseImportInput } from './open_photo_recognition.ts';
import { RecognitionPreviewGrid } from './recognition_preview_grid.tsx';

/** The page on which a picture becomes a new term: it is read, looked through and imported. */
export function CourseImportView({ input }: { readonly input: CourseImportInput }) {
  const { picture, currentTerm, onClosed } = input;
  const page = useViewState(CourseImportPage, {
    ...{ services: useContext(ServicesContext), picture, currentTerm },
  });
  const frame = usePageFrame();

  // The effect returns what beforeLeaving returns, which React runs as the cleanup, so an outdated
  // guard does not stay when a dependency changes.
  useEffect(
    () =>
      frame.beforeLeaving(async () => {
        // Refuses while an import is running, and asks the user only when something was corrected.
        // The caller is told null only if leaving is allowed.
        const mayClose = await page.mayClose();
        if (mayClose) onClosed(null);
        return mayClose;
      }),
    [frame, page, onClosed],
  );

  // Without a summary the page stays open: nothing was chosen, the periods or the name still need
  // work, or storing failed. The preview is then still there for another try.
  async function importCourses(): Promise<void> {
    const summary = await page.importCourses();
    if (!summary) return;
    frame.close();
    onClosed(summary);
  }

  // isBusy is checked first, so a new reading hides the old preview. If that reading fails, the
  // preview comes back with a message, and the empty state appears only when there has been none.
  return (
    <div className={styles.page}>
      <PageHeader title="识别课程表" />
      {page.isBusy ? (
        <Reading />
      ) : page.preview ? (
        <>
          <Preview page={page} picture={picture} />
          <ImportBar page={page} onImport={importCourses} />
        </>
      ) : (
        <EmptyState
          icon={DocumentScannerOutlined}
          text="课表识别未完成"
          hint={page.failure}
          action={{ label: '重新识别', run: () => page.startRecognition() }}
        />
      )}
    </div>
  );
}

/**
 * The spinner is hidden from screen readers, which announce the text of the status instead.
 */
function Reading() {
  return (
    <div role="status" className={styles.reading}>
      <CircularProgress aria-hidden />
      <h2>正在提取课表信息…</h2>
      <p>读取图片中的课程、星期和节次</p>
      <small>识别完成后，可核对并修改课程信息</small>
    </div>
  );
}

interface PartProps {
  readonly page: CourseImportPage;
}

/**
 * Reading again is disabled during an import, since it would replace the preview being stored. The
 * hint about untimed periods is left out of messages while periodProblem is set, so the two notes
 * do not both speak of times.
 */
function Preview({ page, picture }: PartProps & { readonly picture: PickedFile }) {
  const isPhone = usePhoneLayout();
  const { preview, isTidying, isImporting, messages, periodProblem, selectedCourses } = page;
  // The view draws this part only with a preview; the check narrows the type for the lines below.
  if (!preview) return null;
  const { courses, term } = preview;
  return (
    <div className={styles.preview}>
      <Summary page={page} picture={picture} />
      <div className={styles.again}>
        <p role="status">{isTidying && '正在整理老师和教室… 完成后会更新字段。现在导入将使用当前结果。'}</p>
        <Button
          startIcon={<AutoAwesomeRounded />}
          disabled={isImporting}
          onClick={() => page.confirmRerecognition()}
        >
          重新识别课表
        </Button>
      </div>
      {messages.length > 0 && (
        <div className={styles.note}>
          <InfoOutlined />
          <p>{messages.join('\n')}</p>
        </div>
      )}
      {periodProblem && (
        <div className={`${styles.note} ${styles.problem}`}>
          <PriorityHighRounded />
          <p>
            <strong>需要完善节次时间</strong>
            {periodProblem}
          </p>
          <Button variant="outlined" color="error" onClick={() => page.editTerm()}>
            去设置
          </Button>
        </div>
      )}
      <section aria-label="课表预览">
        <header className={styles.heading}>
          <h2>课表预览</h2>
          <Button size="small" startIcon={<EditCalendarOutlined />} onClick={() => page.editTerm()}>
            调整节次
          </Button>
          <Button size="small" startIcon={<TuneRounded />} onClick={() => showCourseManager(page)}>
            管理课程 {selectedCourses.length}/{courses.length}
          </Button>
          <p>
            {isPhone
              ? '固定节次列，左右滑动查看一周；点击课程可修正识别内容'
              : '完整周视图；点击课程可修正识别内容'}
          </p>
        </header>
        <RecognitionPreviewGrid
          {...{ term, courses }}
          columnCount={isPhone ? 3 : 7}
          onEdit={uuid => void page.editCourse(uuid)}
        />
      </section>
    </div>
  );
}

/** Says what was found in the picture, and where it goes. */
function Summary({ page: { preview }, picture }: PartProps & { readonly picture: PickedFile }) {
  // A picture that the browser cannot show is replaced by an icon. This is no failure of the
  // reading, whose result stays usable.
  const address = useBlobAddress(picture);
  const [isUnreadable, setIsUnreadable] = useState(false);
  const { courses = [], term } = preview ?? {};
  // Counts meetings, not courses: one course held on Monday and Thursday adds two here and one to
  // the number of courses. Courses that are not selected count as well.
  const lessonCount = courses.reduce((count, { course }) => count + course.meetings.length, 0);
  return (
    <div className={styles.summary}>
      <span className={styles.picture}>
        {isUnreadable ? (
          <ImageOutlined />
        ) : (
          <img src={address} alt="" onError={() => setIsUnreadable(true)} />
        )}
      </span>
      <div className={styles.found}>
        <strong>识别到 {courses.length} 门课程</strong>
        <span>{lessonCount} 个上课时段</span>
        <small>{term?.name ? `将导入到“${term.name}”` : '填写学期名称后导入新学期'}</small>
      </div>
    </div>
  );
}

/**
 * Importing stays possible while texts are being tidied, and the label says that the current
 * result is used. With a period problem the button stays enabled too: importCourses then opens the
 * term form instead of storing.
 */
function ImportBar({ page, onImport }: PartProps & { readonly onImport: () => Promise<void> }) {
  const { isImporting, isTidying, periodProblem, selectedCourses } = page;
  // Counts only the selected courses: with 12 found and one deselected it says 11.
  const label = `${isTidying ? '按当前结果导入' : '导入'} ${selectedCourses.length} 门课程`;
  return (
    <footer className={styles.bar}>
      <Button
        variant="contained"
        fullWidth
        disabled={isImporting || selectedCourses.length === 0}
        startIcon={isImporting ? <CircularProgress size={18} color="inherit" /> : <DownloadDoneRounded />}
        onClick={onImport}
      >
        {isImporting ? '正在导入…' : periodProblem ? '先调整节次时间' : label}
      </Button>
    </footer>
  );
}
