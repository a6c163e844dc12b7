/*
 * Turns an `EditorInput` into the state of a form and the dialog that draws it, shows that dialog
 * and passes on whether something was saved. Most kinds go straight through `formDialogFor`. Two
 * take a detour: a common reminder is first picked from a list, and an event that is still a draft
 * opens the create panel and may be deleted afterwards. Each `FormDialog` pairs one state object
 * with a widget drawn from that same object.
 */
import type { Services } from '../../app_state/services.ts';
import type { NewItemInput } from '../../events/operations/item_editor.ts';
import { holidayNumber } from '../../events/range/builtin_day_key.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { type FormDialog, showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import { HolidayFormState } from '../../special_days/festivals/editor/holiday_form.ts';
import { holidayDialog } from '../../special_days/festivals/editor/show_holiday_editor.tsx';
import { specialDayDialog } from '../../special_days/form/show_special_day_editor.tsx';
import { SpecialDayFormState } from '../../special_days/form/special_day_form.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { CreateItemState } from '../create/create_item.ts';
import { CreateItemWidget } from '../create/create_item_widget.tsx';
import { CreateEventWidget } from '../event/create_event_widget.tsx';
import { EventFormState } from '../event/event_form.ts';
import { showCommonReminderPicker } from '../templates/show_common_reminder_picker.tsx';
import { CreateTodoWidget } from '../todo/create_todo_widget.tsx';
import { TodoFormState } from '../todo/todo_form.ts';
import type { EditorInput } from './item_editors.ts';

/** Shows the form that fits. Resolves when it is closed; true when something was saved. */
export async function showForm(services: Services, editor: EditorInput, anchor?: Anchor): Promise<boolean> {
  if (editor.kind === 'commonReminder') return createFromCommonReminder(services, editor.input);
  const events = services.get(eventManagerKey);
  const drawn = editor.kind === 'event' ? events.getEvent(editor.id) : null;
  // Holds for every other kind as well, where `drawn` is null, and for an event that is no longer
  // in the store.
  if (!drawn?.isDraft) return showFormDialog(services, formDialogFor(services, editor), anchor);

  // The panel gets the id of the draft along with its start, so it works on the drawn event and
  // not on a second one.
  const panel = new CreateItemState(services, { id: drawn.id, start: drawn.start ?? undefined });
  // The store is asked again once the dialog is closed, because the event may have been saved or
  // removed in the meantime. What decides about deleting it is whether it is still a draft, not
  // `isSaved`.
  const isSaved = await showFormDialog(services, createItemDialog(panel), anchor);
  // A range that was drawn on the calendar goes when no event comes of it.
  if (events.getEvent(drawn.id)?.isDraft) await events.deleteEvent(drawn.id, { sync: false });
  return isSaved;
}

async function createFromCommonReminder(services: Services, input: NewItemInput): Promise<boolean> {
  const chosen = await showCommonReminderPicker(services.get(presenterKey));
  // Closing the picker without a choice saves nothing, so the answer is false and no form opens.
  if (!chosen) return false;
  // `text` stands after the spread, so the title of the chosen reminder replaces any text in the
  // input. The rest of the template is taken over by the form in the next step.
  const form = new TodoFormState(services, { ...input, text: chosen.title });
  form.takeTemplate(chosen);
  return showFormDialog(services, todoDialog(form));
}

function formDialogFor(
  services: Services,
  editor: Exclude<EditorInput, { kind: 'commonReminder' }>,
): FormDialog {
  // The parameter type leaves out `commonReminder`, which `showForm` has dealt with before. What
  // remains for `default` is therefore a `SpecialDayKind`.
  switch (editor.kind) {
    case 'new':
      return createItemDialog(new CreateItemState(services, editor.input));
    case 'event':
      return eventDialog(new EventFormState(services, editor));
    case 'todo':
      return todoDialog(new TodoFormState(services, editor));
    case 'holiday':
      // The holiday form is opened by a number drawn from the id, not by the id itself.
      return holidayDialog(new HolidayFormState(services, holidayNumber(editor.id)));
    default:
      return specialDayDialog(new SpecialDayFormState(services, editor));
  }
}

export function createItemDialog(panel: CreateItemState): FormDialog {
  return {
    title: '新建',
    state: panel,
    draw: onSaved => <CreateItemWidget panel={panel} onSaved={onSaved} />,
  };
}

export function eventDialog(form: EventFormState): FormDialog {
  // Worked out once, when the dialog is described. A later change of `isNew` does not alter this
  // title.
  return {
    title: form.isNew ? '新建日程' : '编辑日程',
    state: form,
    draw: onSaved => <CreateEventWidget form={form} onSaved={onSaved} />,
  };
}

export function todoDialog(form: TodoFormState): FormDialog {
  return {
    title: form.isNew ? '新建待办' : '编辑待办',
    state: form,
    draw: onSaved => <CreateTodoWidget form={form} onSaved={onSaved} />,
  };
}
