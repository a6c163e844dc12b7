/*
 * Shows the choices for an export and passes each change straight to the sheet. The panel keeps no
 * state: the values come from the sheet's format and options, and go back through its two methods
 * for changing them. The format decides which sections appear, while the lists of choices are
 * fixed when the module loads. Two small components at the end wrap the segmented buttons and the
 * switches, so that the sections differ just in their data.
 */
import CropLandscapeRounded from '@mui/icons-material/CropLandscapeRounded';
import CropPortraitRounded from '@mui/icons-material/CropPortraitRounded';
import DescriptionOutlined from '@mui/icons-material/DescriptionOutlined';
import ImageOutlined from '@mui/icons-material/ImageOutlined';
import PictureAsPdfOutlined from '@mui/icons-material/PictureAsPdfOutlined';
import TableChartOutlined from '@mui/icons-material/TableChartOutlined';
import { FormSection } from '../../form_parts/fields/form_section.tsx';
import { ColorSwatchOptions } from '../../ui_common/rows/color_swatch_options.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import {
  SegmentedButtonGroup,
  type SegmentedButtonOption,
} from '../../ui_common/segments/segmented_button_group.tsx';
import { MeetingWeekdayPicker } from '../editor/meeting_weekday_picker.tsx';
import type { CourseExportSheet } from './course_export_sheet.ts';
import type {
  CourseExportFontSize,
  CourseExportFormat,
  CourseExportLayout,
  CourseExportOrientation,
  CourseExportTheme,
  PosterOptions,
} from './export_options.ts';
import { themeAccent } from './poster_colors.ts';

/**
 * Ties a list to the type of its values, so a misspelt or foreign value in one of the lists below
 * fails to compile.
 */
type Choices<T> = readonly SegmentedButtonOption<T>[];

const formats: Choices<CourseExportFormat> = [
  { value: 'image', label: '图片', icon: ImageOutlined },
  { value: 'pdf', label: 'PDF', icon: PictureAsPdfOutlined },
  { value: 'xlsx', label: 'Excel', icon: TableChartOutlined },
  { value: 'csv', label: 'CSV', icon: DescriptionOutlined },
];
const fontSizes: Choices<CourseExportFontSize> = [
  { value: 'small', label: '小' },
  { value: 'standard', label: '标准' },
  { value: 'large', label: '大' },
  { value: 'extraLarge', label: '特大' },
];
const orientations: Choices<CourseExportOrientation> = [
  { value: 'landscape', label: '横版', icon: CropLandscapeRounded },
  { value: 'portrait', label: '竖版', icon: CropPortraitRounded },
];
/**
 * These values are also class names on the poster, so renaming one means changing its styles as
 * well.
 */
const layouts: Choices<CourseExportLayout> = [
  { value: 'standard', label: '标准' },
  { value: 'academic', label: '学院' },
  { value: 'compact', label: '紧凑' },
  { value: 'cards', label: '卡片' },
];
/**
 * "as const" keeps the keys as literal types, which a plain array would widen to string. Each
 * colour is derived from the key, so a swatch shows the accent of the theme it stands for. The
 * picker's answer is cast back to a theme further down; that holds as long as the keys here are
 * themes.
 */
const themes = (
  [
    ['blue', '蓝调'],
    ['green', '青绿'],
    ['warm', '暖阳'],
    ['violet', '紫罗兰'],
    ['coral', '珊瑚'],
    ['indigo', '靛蓝'],
    ['cyan', '湖蓝'],
    ['rose', '樱粉'],
  ] as const
).map(([key, label]) => ({ key, label, color: themeAccent(key) }));

/** The choices for the file: its format, and what it shows. Only what matters for that format can be chosen. */
export function CourseExportOptionsPanel({ sheet }: { readonly sheet: CourseExportSheet }) {
  // Hidden choices keep their values, since another format changes nothing in the options: a theme
  // chosen for a picture is still there after a detour through CSV.
  const { format, options } = sheet;
  // Three levels follow from the format. CSV offers weekdays and dates; Excel adds course colours
  // and the font size; pictures and PDF add teacher, place, notes, orientation, layout and theme.
  // The weekdays are a set in the options and a list in the picker, so they are converted both
  // ways, and each change makes a new set.
  const isPicture = format === 'image' || format === 'pdf';
  return (
    <>
      <Choice
        title="导出格式"
        options={formats}
        value={format}
        onChange={value => sheet.chooseFormat(value)}
      />
      <FormSection title="导出星期">
        <MeetingWeekdayPicker
          label="导出星期"
          value={[...options.weekdays]}
          onChange={weekdays => sheet.change({ weekdays: new Set(weekdays) })}
        />
      </FormSection>
      <SettingsGroup>
        <OptionSwitch
          sheet={sheet}
          option="showDates"
          title="显示具体日期"
          subtitle="在标题与星期栏显示本周日期范围"
        />
        {format !== 'csv' && (
          <OptionSwitch
            sheet={sheet}
            option="showCourseColors"
            title="显示课程颜色"
            subtitle={isPicture ? '使用课程颜色区分不同课程' : '在 Excel 课程表中保留课程色块'}
          />
        )}
        {isPicture && (
          <>
            <OptionSwitch
              sheet={sheet}
              option="showTeacher"
              title="显示任课教师"
              subtitle="在课程格中显示任课教师信息"
            />
            <OptionSwitch
              sheet={sheet}
              option="showLocation"
              title="显示教室 / 地点"
              subtitle="在课程格中显示上课教室或地点"
            />
            <OptionSwitch
              sheet={sheet}
              option="showNotes"
              title="显示课程备注"
              subtitle="在课程格中显示课程备注信息"
            />
          </>
        )}
      </SettingsGroup>
      {format !== 'csv' && (
        <Choice
          title="课程字号"
          options={fontSizes}
          value={options.fontSize}
          onChange={fontSize => sheet.change({ fontSize })}
        />
      )}
      {isPicture && (
        <>
          <Choice
            title="纸张方向"
            options={orientations}
            value={options.orientation}
            onChange={orientation => sheet.change({ orientation })}
          />
          <Choice
            title="排版布局"
            options={layouts}
            value={options.layout}
            onChange={layout => sheet.change({ layout })}
          />
          <FormSection title="主题配色">
            <ColorSwatchOptions
              label="主题配色"
              options={themes}
              value={options.theme}
              onChange={theme => sheet.change({ theme: theme as CourseExportTheme })}
            />
          </FormSection>
        </>
      )}
    </>
  );
}

/**
 * One T for the list, the value and the callback, so a choice cannot hand its sheet a value of
 * another kind.
 */
interface ChoiceProps<T> {
  readonly title: string;
  readonly options: Choices<T>;
  readonly value: T;
  readonly onChange: (value: T) => void;
}

/**
 * The title serves twice, as the heading of the section and as the label of the button group.
 */
function Choice<T>({ title, ...choice }: ChoiceProps<T>) {
  return (
    <FormSection title={title}>
      <SegmentedButtonGroup label={title} equalWidths expand height={36} {...choice} />
    </FormSection>
  );
}

interface OptionSwitchProps {
  readonly sheet: CourseExportSheet;
  /**
   * Lets through just the options that are boolean: a key mapped to never falls out of the type.
   * So "showDates" is accepted and "fontSize" is not, and a new boolean option is accepted without
   * a change here.
   */
  readonly option: keyof {
    [Key in keyof PosterOptions as PosterOptions[Key] extends boolean ? Key : never]: 1;
  };
  readonly title: string;
  readonly subtitle: string;
}

/**
 * The name of the option is both the key that is read and the key that is written. The sheet
 * merges the one-key object into its options, so the others stay as they are.
 */
function OptionSwitch({ sheet, option, ...texts }: OptionSwitchProps) {
  return (
    <SettingsSwitchRow
      {...texts}
      value={sheet.options[option]}
      onChange={value => sheet.change({ [option]: value })}
    />
  );
}
