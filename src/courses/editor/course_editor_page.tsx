/*
 * Draws the editor page of one course around a `CourseEditorState`, which holds the values, while
 * the components keep none of them. The sections read `form.fields` and send edits back through
 * `form.change` and the slot methods, and the page redraws when the form's revision moves. Saving
 * runs through the form first; on success the frame closes and the opener gets the saved course,
 * while leaving hands it null. Keyboard focus is steered here too, by searching the rendered
 * elements in document order.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import Button from '@mui/material/Button';
import { type KeyboardEvent, useCallback, useContext, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { DescriptionRow } from '../../form_parts/fields/description_row.tsx';
import { FormSection } from '../../form_parts/fields/form_section.tsx';
import { FormPage } from '../../form_parts/form_frame/form_page.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { noReminders, remindersOfCourses } from '../data/timetable.ts';
import { termReminderLabel } from '../term/term_reminder_label.ts';
import styles from './course_editor_page.module.css';
import { CourseEditorState } from './course_editor_page.ts';
import { CourseInformation } from './course_information.tsx';
import { MeetingSlotEditor } from './meeting_slot_editor.tsx';
import { type CourseEditorInput, courseEditorTitle } from './open_course_editor.ts';

/** The form of a course: what it is, when it is held, and when it reminds. */
export function CourseEditorPage({ input }: { readonly input: CourseEditorInput }) {
  const services = useContext(ServicesContext);
  const frame = usePageFrame();
  // The form is created in the first render and kept, so a redraw with another `input` neither
  // replaces it nor loses what was typed.
  const [form] = useState(() => new CourseEditorState(services, input));
  // The form changes in place and stays the same object, which React does not notice by itself.
  // The redraw hangs on this revision.
  useNotifier(form.revision);
  const fields = useRef<HTMLDivElement>(null);
  const leave = useCallback(() => input.onClosed(null), [input]);

  async function save(): Promise<void> {
    if (await form.save()) {
      frame.close();
      input.onClosed(form.savedCourse);
    } else if (form.isNameMissing) {
      // The name is the first text area in document order, as `CourseInformation` comes first and
      // shows the name before teacher and place. Another text area placed above it would take this
      // focus.
      fields.current?.querySelector('textarea')?.focus();
    }
  }

  // Enter is caught in the capture phase, so the container sees the key before the handlers of the
  // text areas inside it.
  return (
    <FormPage
      title={form.isNew ? '新建课程' : courseEditorTitle(input)}
      form={form}
      onSave={save}
      onLeft={leave}
    >
      <div ref={fields} className={styles.fields} onKeyDownCapture={leadOnAtEnter}>
        <FormSection title="课程信息">
          <SettingsGroup>
            <CourseInformation form={form} />
          </SettingsGroup>
        </FormSection>
        <Schedule form={form} />
        <Reminders form={form} />
      </div>
    </FormPage>
  );
}

interface PartProps {
  readonly form: CourseEditorState;
}

/** Enter leads from one text to the next, and to the days of a slot that come between them. */
function leadOnAtEnter(event: KeyboardEvent<HTMLElement>): void {
  const { target: field, currentTarget: form } = event;
  // Enter on a button or chip keeps its usual meaning; it leads on from text areas alone.
  if (!isEnter(event) || !(field instanceof HTMLTextAreaElement)) return;
  // Stops come in document order, whichever selector they match. With Monday and Wednesday pressed
  // in the first slot, Enter in the default place leads to Monday.
  const stops = [...form.querySelectorAll<HTMLElement>('textarea, [aria-pressed="true"]')];
  const next = stops[stops.indexOf(field) + 1];
  // The notes are the last text. There, Enter begins a new line.
  if (!next) return;
  // Without this, the key would also put a line break into the field that is being left.
  event.preventDefault();
  next.focus();
}

function Schedule({ form }: PartProps) {
  const list = useRef<HTMLUListElement>(null);
  const addButton = useRef<HTMLButtonElement>(null);
  const { slots, enabled, skipHolidays } = form.fields;

  function add(): void {
    // React would otherwise render after this handler, and the last child would still be the slot
    // before the new one. If the form refuses a slot because 32 exist, the last existing one is
    // focused instead.
    flushSync(() => form.addSlot());
    const added = list.current?.lastElementChild;
    added?.querySelector<HTMLElement>('[aria-pressed="true"]')?.focus();
    added?.scrollIntoView({ block: 'nearest' });
  }

  // The focused delete button vanishes with its slot, so the focus moves to a button that stays.
  const remove = useCallback(
    (id: string) => {
      form.deleteSlot(id);
      addButton.current?.focus();
    },
    [form],
  );

  // The key of a slot includes the term, so choosing another term mounts the slot editors afresh
  // with the refitted slots. A single remaining slot gets no `onDelete`, as the form does not save
  // a course without one.
  return (
    <FormSection
      title="上课时间"
      action={
        <Button ref={addButton} startIcon={<AddRounded />} onClick={add}>
          添加时段
        </Button>
      }
    >
      <SettingsGroup>
        {!enabled && (
          <SettingsRow
            title="整门课程已停课"
            trailing={<Button onClick={() => form.change({ enabled: true })}>恢复上课</Button>}
          />
        )}
        <SettingsSwitchRow
          title="智能跳过节假日"
          subtitle="法定节假日停课，保留手动调课"
          value={skipHolidays}
          onChange={isOn => form.change({ skipHolidays: isOn })}
        />
      </SettingsGroup>
      <ul ref={list} className={styles.slots}>
        {slots.map((slot, at) => (
          <li key={`${slot.id} ${form.term.uuid}`}>
            <MeetingSlotEditor
              {...{ form, slot }}
              number={at + 1}
              onDelete={slots.length > 1 ? remove : undefined}
            />
          </li>
        ))}
      </ul>
    </FormSection>
  );
}

function Reminders({ form }: PartProps) {
  const { fields, term } = form;
  const { remindersMinutesBefore: chosen } = fields;
  // Reminders of the course can be edited only while the term leaves them to its courses.
  // Otherwise the chips give way to a notice, and the chosen values stay untouched in the form.
  const hasOwn = term.reminderMinutesBefore === remindersOfCourses;
  // Reminders are on, but no period of the term has times from which to count back.
  const isMute = term.reminderMinutesBefore !== noReminders && !term.periods.some(({ hasTimes }) => hasTimes);
  const choose = (reminders: readonly number[]) => form.change({ remindersMinutesBefore: reminders });
  const isChosen = (minutes: number) => chosen.includes(minutes);
  // An empty list means no reminder, whereas 0 is a reminder at the start of the lesson. Pressing
  // the first chip empties the list, or sets it to 15 minutes if it was empty already.
  return (
    <FormSection
      title="课程提醒"
      action={!hasOwn && <span className={styles.status}>{termReminderLabel(term)}</span>}
    >
      <SettingsGroup>
        <div className={styles.reminders}>
          {hasOwn ? (
            <div className={styles.chips}>
              <PillChip
                label="不提醒"
                selected={chosen.length === 0}
                onClick={() => choose(chosen.length === 0 ? [15] : [])}
              />
              {form.offeredReminders.map(minutes => (
                <PillChip
                  key={minutes}
                  label={minutes === 0 ? '上课时' : `提前${minutes}分钟`}
                  selected={isChosen(minutes)}
                  onClick={() => choose(toggled(chosen, minutes))}
                />
              ))}
            </div>
          ) : (
            <p>在学期设置中修改，课程原设置已保留。</p>
          )}
          {isMute && <p>设置节次时间后，提醒才会生效。</p>}
        </div>
        <DescriptionRow
          placeholder="课程备注（可选）"
          value={fields.notes}
          onChange={notes => form.change({ notes })}
        />
      </SettingsGroup>
    </FormSection>
  );
}

/** The chosen values with or without this one, in ascending order. */
function toggled(chosen: readonly number[], value: number): readonly number[] {
  // `filter` makes a new array, so the list held by the form is not altered. From 5 and 15,
  // toggling 15 leaves 5, and toggling 10 gives 5, 10, 15. The comparison by number matters, since
  // a plain `sort` would put 10 before 5.
  const others = chosen.filter(other => other !== value);
  return others.length < chosen.length ? others : [...others, value].sort((a, b) => a - b);
}
