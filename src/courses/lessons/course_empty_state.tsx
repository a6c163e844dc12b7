/*
 * Offers the ways to a first timetable in one of three layouts, chosen by which optional handlers
 * are there. Without pictures, creating by hand is emphasised and the file comes second. With
 * pictures but no camera, choosing a picture leads; with both, taking a photo leads and the other
 * two imports shrink to outlined buttons. Nothing is stored here, as each way just calls its
 * handler.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import PhotoCameraOutlined from '@mui/icons-material/PhotoCameraOutlined';
import PhotoLibraryOutlined from '@mui/icons-material/PhotoLibraryOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import TableChartOutlined from '@mui/icons-material/TableChartOutlined';
import Button from '@mui/material/Button';
import { ActionCard } from './action_card.tsx';
import styles from './course_empty_state.module.css';

interface CourseEmptyStateProps {
  readonly actions: WaysToTerm;
}

/**
 * The first two handlers are required because each layout offers them.
 */
interface WaysToTerm {
  readonly createTerm: () => void;
  readonly importFile: () => void;
  /** Undefined where nobody can read what a picture shows. */
  readonly choosePicture?: (() => void) | undefined;
  /**
   * Has an effect only together with choosePicture, which is tested first: given alone, it still
   * leads to the layout without pictures.
   */
  readonly takePhoto?: (() => void) | undefined;
}

/** Stands in place of the timetable while there is no term. */
export function CourseEmptyState({ actions }: CourseEmptyStateProps) {
  return (
    <div className={styles.page}>
      <div className={styles.column}>
        <span className={styles.school}>
          <SchoolOutlined fontSize="inherit" />
        </span>
        <h2 className={styles.title}>开始你的第一张课程表</h2>
        <Ways {...actions} />
      </div>
    </div>
  );
}

/** The ways to a timetable, the best one first. */
function Ways({ createTerm, importFile, choosePicture, takePhoto }: WaysToTerm) {
  // Shared by the two layouts that show the file as a card. The camera layout has a smaller button
  // for it with the same handler.
  const fileCard = (
    <ActionCard
      icon={TableChartOutlined}
      title="从文件导入"
      subtitle="导入由Corvel日历导出的 Excel 或 CSV 文件"
      onClick={importFile}
    />
  );
  // After this branch choosePicture is known to be defined, so the layouts below can use it
  // without another test.
  if (!choosePicture) {
    return (
      <>
        <p className={styles.text}>可以手动创建，也可以导入文件。</p>
        <ActionCard
          icon={AddRounded}
          title="手动创建学期"
          subtitle="设置学期和节次，再添加课程"
          isEmphasised
          onClick={createTerm}
        />
        {fileCard}
      </>
    );
  }
  // The sentence names the camera only where there is one, in step with the card below it.
  // Creating by hand moves to the end as a plain button.
  return (
    <>
      <p className={styles.text}>
        {takePhoto ? '拍照或选择' : '选择'}
        课程表图片，也可以导入文件或手动创建。识别后仍可调整节次、教室和单双周。
      </p>
      {takePhoto ? (
        <>
          <ActionCard
            icon={PhotoCameraOutlined}
            title="拍照识别"
            subtitle="拍摄完整、平整的课程表"
            isEmphasised
            onClick={takePhoto}
          />
          <div className={styles.others}>
            <Button variant="outlined" startIcon={<PhotoLibraryOutlined />} onClick={choosePicture}>
              从图片识别
            </Button>
            <Button variant="outlined" startIcon={<TableChartOutlined />} onClick={importFile}>
              从文件导入
            </Button>
          </div>
        </>
      ) : (
        <>
          <ActionCard
            icon={PhotoLibraryOutlined}
            title="从图片识别"
            subtitle="选择已有课程表图片并自动识别"
            isEmphasised
            onClick={choosePicture}
          />
          {fileCard}
        </>
      )}
      <Button startIcon={<AddRounded />} onClick={createTerm}>
        手动创建学期
      </Button>
    </>
  );
}
