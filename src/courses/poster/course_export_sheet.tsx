/*
 * Lets a user choose how a timetable is exported and look at the result before it is made. One
 * sheet object, created from the input and the services, holds the format, the options and the
 * busy state, and both the preview and the options panel read it. The button hands that object a
 * function that draws the poster, so the page keeps hold of the element while the sheet runs the
 * export. Spreadsheet formats have no poster and show a summary instead.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import DownloadRounded from '@mui/icons-material/DownloadRounded';
import PictureAsPdfOutlined from '@mui/icons-material/PictureAsPdfOutlined';
import TableChartOutlined from '@mui/icons-material/TableChartOutlined';
import { useContext, useRef } from 'react';
import { pictureOfElement, pixelsOfElement } from '../../ui_common/picture/picture_of_element.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { CourseExportOptionsPanel } from './course_export_options_panel.tsx';
import styles from './course_export_sheet.module.css';
import { CourseExportSheet, type TakePicture } from './course_export_sheet.ts';
import { encodeImagePdf } from './image_pdf.ts';
import type { CourseExportInput } from './open_course_export.ts';
import { PosterPreview } from './poster_preview.tsx';
import { PreviewPage } from './preview_page.tsx';

/**
 * Keyed by format, so the icon on the export button changes with the choice.
 */
const icons = {
  image: DownloadRounded,
  pdf: PictureAsPdfOutlined,
  xlsx: TableChartOutlined,
  csv: DescriptionOutlined,
};

/** How many pixels the picture has for one of the poster. */
const pictureScale = 2;

/** The page that exports the timetable, with a look at the file. */
export function CourseExportPage({ input }: { readonly input: CourseExportInput }) {
  // The sheet also goes to the options panel, so a choice made there reaches the preview through
  // this same object.
  const sheet = useViewState(CourseExportSheet, { services: useContext(ServicesContext), ...input });
  const poster = useRef<HTMLDivElement>(null);
  const { format, options, week } = sheet;
  const Icon = icons[format];

  const takePicture: TakePicture = async wanted => {
    // The ref is empty while a spreadsheet format is chosen, because no poster is mounted then. As
    // the function is async, the caller gets a rejected promise, not a direct throw.
    if (!poster.current) throw new Error('预览尚未完成');
    return wanted === 'pdf'
      ? encodeImagePdf(pixelsOfElement(poster.current, pictureScale))
      : pictureOfElement(poster.current, pictureScale);
  };

  return (
    <PreviewPage
      title="导出课程表"
      action={{
        ...{ label: '导出', icon: <Icon />, busyLabel: '生成中', isBusy: sheet.isGenerating },
        // While the sheet is generating, `isBusy` disables the button, so a second click cannot
        // start another run.
        run: () => sheet.exportNow(takePicture),
      }}
      preview={
        format === 'image' || format === 'pdf' ? (
          <PosterPreview ref={poster} term={input.term} options={options} {...week} />
        ) : (
          <FileSummary sheet={sheet} />
        )
      }
    >
      <CourseExportOptionsPanel sheet={sheet} />
    </PreviewPage>
  );
}

/**
 * The keys must match the formats that `FileSummary` is shown for.
 */
const contents = {
  xlsx: ['课程表', '学期信息', '节次时间', '课程详情', '调课停课'],
  csv: ['可读课程表', '课程与调停课详情', '内置回导数据'],
};

/** Says what a spreadsheet holds, in place of a picture of it. */
function FileSummary({ sheet }: { readonly sheet: CourseExportSheet }) {
  const { courses, exceptions, options, props } = sheet;
  const { name, periods } = props.term;
  // Image and PDF never get here, so whatever is not a workbook is CSV.
  const isWorkbook = sheet.format === 'xlsx';
  const Icon = isWorkbook ? TableChartOutlined : DescriptionOutlined;
  // The texts serve as React keys too, so no two may be equal. CSV leaves out the chip about
  // colours.
  const chips = [
    `${periods.length} 个节次`,
    `${courses.length} 门课程`,
    `${exceptions.length} 条调停课`,
    options.showDates ? '显示具体日期' : '仅显示周几',
    ...(isWorkbook ? [options.showCourseColors ? '保留课程颜色' : '不显示课程颜色'] : []),
  ];
  return (
    <section className={styles.summary}>
      <header>
        <Icon className={styles.icon ?? ''} />
        <h2>{isWorkbook ? 'Excel' : 'CSV'} 课程表（可回导）</h2>
        <p>{name}</p>
      </header>
      <ul className={styles.contents}>
        {contents[isWorkbook ? 'xlsx' : 'csv'].map(content => (
          <li key={content}>
            <CheckRounded />
            {content}
          </li>
        ))}
      </ul>
      <ul className={styles.chips}>
        {chips.map(chip => (
          <li key={chip}>{chip}</li>
        ))}
      </ul>
      <p className={styles.note}>
        导出后可用 Excel、WPS 或 Numbers
        查看，并通过课程表页面重新导入。回导时只读取文件内置数据；在表格软件中修改可见课表不会改变回导内容。如需调整后回导，请先在Corvel日历内修改再重新导出。
      </p>
    </section>
  );
}
