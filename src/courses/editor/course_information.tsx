/*
 * Shows the rows for term, name, teacher, default place and colour, and writes each edit straight
 * into the shared form. Typed texts lose their line breaks on the way, while values picked from a
 * menu or sheet are passed on as they are. The sheets for colour, term and subject are awaited,
 * and the form is changed only if one of them returns a choice. Choosing a term goes through
 * `chooseTerm` rather than `change`, because slots and suggestions depend on the term.
 */
import CalendarMonthOutlined from '@mui/icons-material/CalendarMonthOutlined';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import MenuBookOutlined from '@mui/icons-material/MenuBookOutlined';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import PersonOutlineRounded from '@mui/icons-material/PersonOutlineRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import Button from '@mui/material/Button';
import { useContext, useId, useRef } from 'react';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { FieldError } from '../../form_parts/fields/field_error.tsx';
import { NameArea } from '../../form_parts/fields/name_area.tsx';
import { TextRow } from '../../form_parts/fields/text_row.tsx';
import { ColorPaletteRow } from '../../ui_common/colors/color_palette_row.tsx';
import { materialColorsAndBlack } from '../../ui_common/colors/palettes.ts';
import { type Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { type Color, cssColor } from '../../ui_common/look/color.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { courseManagerKey } from '../data/course_manager.ts';
import type { Timetable } from '../data/timetable.ts';
import { TermList } from '../page/show_term_picker.tsx';
import type { CourseEditorState } from './course_editor_page.ts';
import styles from './course_information.module.css';
import { showSubjectTemplatePicker } from './subjects/show_subject_template_picker.tsx';
import { SuggestionMenuButton } from './suggestion_menu_button.tsx';

interface CourseInformationProps {
  readonly form: CourseEditorState;
}

/** The part of the form that says what a course is, and where it belongs. */
export function CourseInformation({ form }: CourseInformationProps) {
  const services = useContext(ServicesContext);
  const { fields } = form;

  async function chooseColor(): Promise<void> {
    const color = await showCourseColorPalette(services.get(presenterKey), fields.color);
    // Null means that no colour was chosen. The test is against null itself, since a colour is a
    // number and 0 would count as false.
    if (color !== null) form.change({ color });
  }

  // A term without a name gets no row. The menus offer the teachers and places that the form has
  // gathered from the courses of its term; they are read again when the term changes. Line breaks
  // are collapsed because pasted text can contain them even though Enter leads on to the next
  // field.
  return (
    <>
      {form.term.name !== '' && <TermRow form={form} />}
      <NameRow form={form} />
      <div className={styles.pair}>
        <TextRow
          icon={<PersonOutlineRounded />}
          placeholder="任课教师（可选）"
          enterKeyHint="next"
          value={fields.teacher}
          onChange={text => form.change({ teacher: collapseLineBreaks(text) })}
          trailing={
            <SuggestionMenuButton
              tooltip="选择已有教师"
              values={form.teachers}
              onSelected={teacher => form.change({ teacher })}
            />
          }
        />
        <TextRow
          icon={<PlaceOutlined />}
          placeholder="默认教室 / 地点（可选）"
          enterKeyHint="next"
          value={fields.defaultLocation}
          onChange={text => form.change({ defaultLocation: collapseLineBreaks(text) })}
          trailing={
            <SuggestionMenuButton
              tooltip="选择已有教室或地点"
              values={form.locations}
              onSelected={defaultLocation => form.change({ defaultLocation })}
            />
          }
        />
      </div>
      <SettingsRow
        fieldIcon={<PaletteOutlined />}
        title="课程颜色"
        trailing={<span className={styles.color} style={{ background: cssColor(fields.color) }} />}
        onClick={chooseColor}
      />
    </>
  );
}

/**
 * `close` serves directly as `onChange`, so the first colour pressed closes the sheet and becomes
 * the result of the promise.
 */
function showCourseColorPalette(presenter: Presenter, color: Color): Promise<Color | null> {
  return presenter.showAdaptiveFormSheet<Color>('选择课程颜色', close => (
    <ColorPaletteRow value={color} colors={materialColorsAndBlack} onChange={close} />
  ));
}

/** The term of the course. A new course may still get another one. */
function TermRow({ form }: CourseInformationProps) {
  // `canChooseTerm` holds for a new course while some other term exists. In other cases the same
  // text stands in a plain element, so that nothing looks pressable.
  const { term, canChooseTerm } = form;
  const services = useContext(ServicesContext);
  const text = (
    <>
      <span className={styles.caption}>所属学期</span>
      <span className={styles.term}>{term.name}</span>
      <span className={styles.caption}>
        {term.termStart.formatDateKey()} — {term.termEnd.formatDateKey()} · {term.totalWeeks}周
      </span>
    </>
  );

  async function choose(): Promise<void> {
    // The terms are read when the row is pressed, so the sheet lists those that exist then and not
    // those of the last redraw.
    const { timetables } = services.get(courseManagerKey);
    const chosen = await services
      .get(presenterKey)
      .showAdaptiveFormSheet<Timetable>(
        '选择所属学期',
        close => <TermList terms={timetables} current={term} onChoose={close} showsWeeks />,
        { maxWidth: 460 },
      );
    // Choosing the current term again is ignored, because `chooseTerm` would refit the slots and
    // record them as a change of the form.
    if (chosen && chosen.uuid !== term.uuid) form.chooseTerm(chosen);
  }

  return (
    <div className={styles.termRow}>
      <CalendarMonthOutlined />
      {canChooseTerm ? (
        <>
          <RowButton aria-description="可切换学期" onClick={choose}>
            {text}
          </RowButton>
          <span className={styles.change}>
            切换
            <ChevronRightRounded />
          </span>
        </>
      ) : (
        <div className={styles.texts}>{text}</div>
      )}
    </div>
  );
}

/**
 * The row through which a course gets its name, typed or taken from a subject template. The
 * template button appears for new courses alone, which also start with the focus in this field.
 */
function NameRow({ form }: CourseInformationProps) {
  const services = useContext(ServicesContext);
  // Points to the label around the field; the text area is looked up inside it when it needs the
  // focus.
  const field = useRef<HTMLLabelElement>(null);
  const errorId = useId();
  const { fields, isNew, isNameMissing } = form;

  async function pickSubject(): Promise<void> {
    // The picker starts from the present name. If it returns null, the name stays and the focus
    // goes back to the text area, so that typing can go on.
    const name = await showSubjectTemplatePicker(services, fields.name);
    if (name !== null) form.change({ name });
    else field.current?.querySelector('textarea')?.focus();
  }

  // `onEnter` does nothing here, as the key handler around the whole form moves the focus on. The
  // error element is rendered even without a text, which keeps the id in `aria-describedby` valid.
  // Its message appears after an attempt to save without a name, and goes once `change` finds a
  // title.
  return (
    <>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: `NameArea` is one. The whole row leads to it. */}
      <label ref={field} className={styles.name}>
        <MenuBookOutlined />
        <NameArea
          aria-label="课程名称"
          aria-invalid={isNameMissing}
          aria-describedby={errorId}
          placeholder="例如：高等数学"
          autoFocus={isNew}
          enterKeyHint="next"
          value={fields.name}
          onChange={event => form.change({ name: collapseLineBreaks(event.target.value) })}
          onEnter={() => {}}
        />
        {isNew && (
          <Hint title="选择预设学科" describeChild>
            <Button size="small" className={styles.subjects} onClick={pickSubject}>
              选模板
            </Button>
          </Hint>
        )}
      </label>
      <FieldError id={errorId} text={isNameMissing ? '请输入课程名称' : ''} />
    </>
  );
}
