import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import Collapse from '@mui/material/Collapse';
import { type ReactNode, type Ref, useContext, useDeferredValue, useEffect, useRef } from 'react';
import { TodoCompletionToggle } from '../../events/todo_toggle/todo_completion_toggle.tsx';
import { DateSection } from '../../form_parts/date_section/date_section.tsx';
import { DescriptionRow } from '../../form_parts/fields/description_row.tsx';
import { FormBar, FormFrame } from '../../form_parts/form_frame/form_frame.tsx';
import { SmartTitleField } from '../../form_parts/typed_dates/smart_title_field.tsx';
import { TaskBreakdownButton, useTaskBreakdown } from '../../todos/breakdown/task_breakdown_button.tsx';
import { TrackerLinkRow } from '../../todos/link/tracker_link_row.tsx';
import { TodoListPicker } from '../../todos/lists/todo_list_picker.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { SmartDateButton } from '../form/smart_date_button.tsx';
import { CommonReminderRow } from '../templates/common_reminder_row.tsx';
import styles from './create_todo_widget.module.css';
import { SubTaskList } from './sub_task_list.tsx';
import type { TodoFormState } from './todo_form.ts';
import { ChosenTags, TodoToolbar } from './todo_toolbar.tsx';

interface CreateTodoWidgetProps {
  /** The state of the form, made and kept by whoever opens it. */
  readonly form: TodoFormState;
  /** What stands below the title: an offer to make something else of the item. */
  readonly offer?: ReactNode;
  readonly onSaved: () => void;
  /** Called when a new todo was sent by Enter, and the form goes on with the next one. */
  readonly onCreated?: (() => void) | undefined;
}

/** The form of one todo, or of several new ones in a row. Each part follows what it shows, so that a key draws the title alone. */
export function CreateTodoWidget({ form, offer, onSaved, onCreated }: CreateTodoWidgetProps) {
  // Kept here and not in Title, because goOn has to put the focus back after a save.
  const title = useRef<HTMLTextAreaElement>(null);

  async function save() {
    // A save that gives false leaves the form open, as onSaved is not called.
    if (await form.save()) onSaved();
  }

  async function goOn() {
    // Enter can be pressed at any time, so the form is asked first whether there is something to
    // save.
    if (!form.canSave) return;
    if (!form.isNew) {
      await save();
      return;
    }
    if (!(await form.saveAndGoOn())) return;
    onCreated?.();
    // The focus may be elsewhere by now, and the next title is to be typed without a click.
    title.current?.focus();
  }

  return (
    <FormFrame form={form} onSave={save}>
      <SettingsGroup>
        <Title form={form} field={title} onEnter={goOn} />
        {offer}
        <Parts form={form} />
      </SettingsGroup>
      <Dates form={form} />
      <FormBar form={form} onSave={save}>
        <List form={form} />
      </FormBar>
    </FormFrame>
  );
}

interface PartProps {
  readonly form: TodoFormState;
}

interface TitleProps extends PartProps {
  readonly field: Ref<HTMLTextAreaElement>;
  readonly onEnter: () => void;
}

function Title({ form, field, onEnter }: TitleProps) {
  const isNew = useNotifier(form.revision, () => form.isNew);
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  const star = useNotifier(form.revision, () => form.star);
  return (
    <div className={styles.title}>
      {!isNew && (
        <TodoCompletionToggle
          todoId={form.id}
          showsDay
          completedFallback={false}
          minTouchSize={28}
          onCompletedChange={() => form.revision.increment()}
        />
      )}
      <SmartTitleField
        ref={field}
        title={form.title}
        label="待办标题"
        placeholder="明天晚上8点开会 / 每周三早上跑步"
        autoFocus={isNew}
        // Whoever sends a new todo types the next one at once.
        readOnly={isSaving && !isNew}
        onEnter={onEnter}
      />
      {isNew && <SmartDateButton form={form} />}
      <CvAppBarActionButton
        icon={star ? <StarRounded /> : <StarBorderRounded />}
        tooltip={star ? '取消星标' : '星标待办'}
        density="dense"
        className={star ? styles.starred : styles.unstarred}
        onClick={() => form.toggleStar()}
      />
    </div>
  );
}

function Parts({ form }: PartProps) {
  const isNew = useNotifier(form.revision, () => form.isNew);
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  const description = useNotifier(form.revision, () => form.description);
  const areSubTasksShown = useNotifier(form.revision, () => form.areSubTasksShown);
  // Shared by two siblings: the list of sub-tasks attaches it to its input, and the toolbar is
  // handed it to reach that input.
  const nextSubTask = useRef<HTMLInputElement>(null);
  return (
    <>
      {isNew && (
        <div inert={isSaving}>
          <CommonReminderRow
            date={() => form.section.dates.start}
            onChoose={draft => form.takeTemplate(draft)}
          />
        </div>
      )}
      <DescriptionRow
        placeholder="描述（可选）"
        value={description}
        readOnly={isSaving}
        onChange={text => form.setTexts({ description: text })}
      />
      <Collapse in={areSubTasksShown} unmountOnExit>
        <SubTaskList form={form} field={nextSubTask} readOnly={isSaving}>
          <BreakdownButton form={form} />
        </SubTaskList>
      </Collapse>
      <div inert={isSaving}>
        <TodoToolbar form={form} nextSubTask={nextSubTask} />
        <ChosenTags form={form} />
      </div>
    </>
  );
}

function BreakdownButton({ form }: PartProps) {
  const isOffered = useTaskBreakdown();
  const inSight = useRef(new AbortController());
  useEffect(() => {
    // An aborted controller cannot be used again. React's strict mode runs the cleanup and then
    // the effect once more in development, so without a fresh one here the first click would start
    // with an aborted signal.
    inSight.current = new AbortController();
    return () => inSight.current.abort();
  }, []);
  // The signal is read at the click, so it belongs to the controller of the current mount.
  return isOffered ? (
    <div className={styles.breakdown}>
      <TaskBreakdownButton onClick={() => form.breakDownIntoSubtasks(inSight.current.signal)} />
    </div>
  ) : null;
}

/**
 * The dates are open only when they are shown and the section has a date; either one missing
 * closes them. Once closed they are unmounted, so what is to last has to be in form.section.
 */
function Dates({ form }: PartProps) {
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  // A typed word opens the dates a moment later: the word itself is to be seen first.
  const isOpen = useDeferredValue(
    useNotifier(form.revision, () => form.areDatesShown && form.section.hasDate),
  );
  return (
    <Collapse in={isOpen} unmountOnExit>
      <div inert={isSaving}>
        <SettingsGroup>
          <DateSection section={form.section}>
            <TrackerLink form={form} />
          </DateSection>
        </SettingsGroup>
      </div>
    </Collapse>
  );
}

function TrackerLink({ form }: PartProps) {
  const services = useContext(ServicesContext);
  const link = useNotifier(form.revision, () => form.trackingLink);

  async function choose() {
    // Loaded at the click, so the code of the picker does not weigh on opening the form.
    const { pickTrackerLink } = await import('../../todos/link/pick_tracker_link.tsx');
    const chosen = await pickTrackerLink(services, { title: form.title.parsedInputTitle(), link });
    // The result wraps the link. No result at all leaves the link alone, while a result sets
    // whatever link it holds.
    if (chosen) form.setTrackingLink(chosen.link);
  }

  return <TrackerLinkRow link={link} onClick={choose} />;
}

function List({ form }: PartProps) {
  const isSaving = useNotifier(form.revision, () => form.isSaving);
  const listId = useNotifier(form.revision, () => form.listId);
  return (
    <TodoListPicker
      value={listId}
      onChange={id => form.choose({ listId: id })}
      width={140}
      height={36}
      disabled={isSaving}
    />
  );
}
