import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import CloseRounded from '@mui/icons-material/CloseRounded';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import SubdirectoryArrowRightRounded from '@mui/icons-material/SubdirectoryArrowRightRounded';
import { type MouseEventHandler, type ReactNode, type RefObject, useContext } from 'react';
import { flushSync } from 'react-dom';
import { priorityColor } from '../../events/range/view_entry.ts';
import { sheetRepeatLabel } from '../../events/texts/repeat_text.ts';
import { priorityIcon, showPriorityPopup } from '../../todos/priority/show_priority_popup.tsx';
import { priorityLabels } from '../../todos/store/priority_labels.ts';
import { compareTodoTags } from '../../todos/store/todo_tag.ts';
import { todoTagManagerKey } from '../../todos/store/todo_tag_manager.ts';
import { showTodoTagPicker } from '../../todos/tags/show_todo_tag_picker.tsx';
import { mergeTagsByName } from '../../todos/tags/tag_picker_items.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { cssColor, layOver, withOpacity } from '../../ui_common/look/color.ts';
import { blendUntilContrast } from '../../ui_common/look/contrast.ts';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';
import { keysOf } from '../../ui_common/tags/tag_picker_item.ts';
import type { TodoFormState } from './todo_form.ts';
import { todoTimeLabel } from './todo_time_label.ts';
import styles from './todo_toolbar.module.css';

interface FormPartProps {
  readonly form: TodoFormState;
}

interface TodoToolbarProps extends FormPartProps {
  /** The field for the next sub-task, while the sub-tasks are shown. */
  readonly nextSubTask: RefObject<HTMLInputElement | null>;
}

/** What a todo may have beside its title, each behind a button that shows whether it has it. */
export function TodoToolbar({ form, nextSubTask }: TodoToolbarProps) {
  return (
    <div className={styles.toolbar}>
      <TimeButton form={form} />
      <PriorityButton form={form} />
      <TagButton form={form} />
      <SubTaskButton form={form} nextSubTask={nextSubTask} />
    </div>
  );
}

function TimeButton({ form }: FormPartProps) {
  const today = useToday();
  // Dates are followed through the section, which notifies on its own; the unfolded state is
  // followed through the form's revision.
  const dates = useNotifier(form.section, () => form.section.dates);
  const isOpen = useNotifier(form.revision, () => form.areDatesShown && form.section.hasDate);
  const label = todoTimeLabel(dates, today);
  const repeat = dates.recurrence && sheetRepeatLabel(dates.recurrence, dates);
  return (
    <ToolButton
      name={['时间', label, repeat].filter(Boolean).join('，')}
      icon={<AccessTimeRounded />}
      label={label}
      mark={repeat && <RepeatRounded />}
      isUsed={label !== ''}
      isOpen={isOpen}
      onClick={() => form.toggleDates()}
    />
  );
}

function PriorityButton({ form }: FormPartProps) {
  const presenter = useService(presenterKey);
  const palette = usePalette();
  const priority = useNotifier(form.revision, () => form.priority);
  const Icon = priorityIcon(priority);
  const label = new Map(priorityLabels).get(priority) ?? '';
  const isUsed = priority !== 'none';
  // The ground is taken to be the accent at 12 % over the surface. The two are combined first,
  // because contrast has to be measured against the colour that is finally seen.
  const ground = layOver(withOpacity(palette.accent, 0.12), palette.surface);
  // Undefined without a priority, so no inline colour is set and the style sheet decides.
  const color = isUsed ? cssColor(blendUntilContrast(palette, priorityColor(priority), ground)) : undefined;
  return (
    <ToolButton
      name={`优先级，${label}`}
      icon={<Icon />}
      label={isUsed ? label : ''}
      color={color}
      isUsed={isUsed}
      onClick={async event => {
        // The button is read from the event before the wait; currentTarget is reset once the event
        // has been handled. Choosing no priority gives 'none', a non-empty string, so it passes
        // the check below, while a popup closed without a choice changes nothing.
        const chosen = await showPriorityPopup(presenter, priority, event.currentTarget);
        if (chosen) form.choose({ priority: chosen });
      }}
    />
  );
}

function TagButton({ form }: FormPartProps) {
  const services = useContext(ServicesContext);
  // Counts the tags that can be shown. An id whose tag has not arrived yet stays in form.tagIds
  // but does not mark the button as used.
  const { length } = useChosenTags(form);
  return (
    <ToolButton
      name="标签"
      icon={<LabelOutlined />}
      isUsed={length > 0}
      onClick={async () => {
        // An empty list is truthy, so taking away the last tag is applied too; a picker that gives
        // no list leaves the tags alone.
        const tagIds = await showTodoTagPicker(services, form.tagIds);
        if (tagIds) form.choose({ tagIds });
      }}
    />
  );
}

function SubTaskButton({ form, nextSubTask }: TodoToolbarProps) {
  const isOpen = useNotifier(form.revision, () => form.areSubTasksShown);
  // Followed apart from the unfolded state: folded sub-tasks still mark the button as used, and an
  // open but empty list does so as well.
  const isUsed = useNotifier(form.revision, () => !form.subTasks.isEmpty);
  return (
    <ToolButton
      name="子任务"
      icon={<SubdirectoryArrowRightRounded />}
      isUsed={isUsed || isOpen}
      isOpen={isOpen}
      onClick={() => {
        // React would otherwise draw the change after this handler has ended, and the field to
        // focus would not exist yet. When the sub-tasks are folded, the ref is empty and nothing
        // is focused.
        flushSync(() => form.toggleSubTasks());
        nextSubTask.current?.focus();
      }}
    />
  );
}

interface ToolButtonProps {
  /** The name of the button, which is read out. */
  readonly name: string;
  readonly icon: ReactNode;
  /**
   * Visible text, which may be empty. Since the accessible name replaces it for screen readers,
   * whatever it says must be in `name` too.
   */
  readonly label?: string;
  /** A sign after the label. */
  readonly mark?: ReactNode;
  readonly color?: string | undefined;
  readonly isUsed: boolean;
  /** Whether the part is open that the button unfolds. */
  readonly isOpen?: boolean;
  readonly onClick: MouseEventHandler<HTMLElement>;
}

/**
 * Leaving out isOpen omits aria-expanded altogether, so the priority and tag buttons do not claim
 * to unfold anything, while false is written out as folded. An empty label draws no span.
 */
function ToolButton({ name, icon, label, mark, color, isUsed, isOpen, onClick }: ToolButtonProps) {
  return (
    <button
      type="button"
      title={name}
      aria-label={name}
      aria-expanded={isOpen}
      className={`${styles.tool} ${isUsed ? styles.used : ''}`}
      style={{ color }}
      onClick={onClick}
    >
      {icon}
      {label && <span>{label}</span>}
      {mark}
    </button>
  );
}

/** The tags of the todo. A press on one takes it away. */
export function ChosenTags({ form }: FormPartProps) {
  const palette = usePalette();
  // One chip may stand for several tags of the same name. A press removes all the ids behind it,
  // since removing one would leave the chip in place. Ids that have no chip stay untouched.
  const tags = useChosenTags(form);
  if (tags.length === 0) return null;
  return (
    <div className={styles.tags}>
      <ScrollEdgeRow>
        {tags.map(tag => {
          // A tag without a colour takes the accent. The chip is painted with a see-through 10 %
          // of it, but its text colour is measured against that tint laid over the surface.
          const color = tag.color ?? palette.accent;
          const ground = withOpacity(color, 0.1);
          return (
            <button
              key={tag.key}
              type="button"
              aria-label={`移除标签 ${tag.label}`}
              style={{
                background: cssColor(ground),
                color: cssColor(blendUntilContrast(palette, color, layOver(ground, palette.surface))),
              }}
              onClick={() => form.choose({ tagIds: form.tagIds.filter(id => !keysOf(tag).includes(id)) })}
            >
              {tag.label}
              <CloseRounded />
            </button>
          );
        })}
      </ScrollEdgeRow>
    </div>
  );
}

/** The tags of the todo, each name once, in the order of the tags. */
function useChosenTags(form: TodoFormState) {
  const tags = useService(todoTagManagerKey);
  // Needed beside the form's revision: renaming, recolouring or deleting a tag changes the chips
  // although the form itself stays the same.
  useNotifier(tags.revision);
  // tagIds builds a new array at each read, so the ids are joined into a string, which is equal as
  // long as the ids are.
  useNotifier(form.revision, () => form.tagIds.join());
  // Ids without a known tag are skipped, and the set keeps a tag that was found twice from
  // counting double.
  const chosen = new Set(form.tagIds.flatMap(id => tags.findTag(id) ?? []));
  // The spread makes a fresh array, so sorting in place touches nothing shared. Sorting comes
  // before merging, so the tags are merged in their usual order.
  return mergeTagsByName([...chosen].sort(compareTodoTags));
}
