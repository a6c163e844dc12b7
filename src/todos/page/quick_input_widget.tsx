import AddRounded from '@mui/icons-material/AddRounded';
import EditNoteRounded from '@mui/icons-material/EditNoteRounded';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import { useContext, useRef } from 'react';
import { priorityColor } from '../../events/range/view_entry.ts';
import { SmartTitleField } from '../../form_parts/typed_dates/smart_title_field.tsx';
import { type SpecialDayKind, specialDayKindLabel } from '../../special_days/form/special_day_kind.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { createKeys } from '../../ui_common/keyboard/create_keys.ts';
import { cssColor } from '../../ui_common/look/color.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { priorityIcon, showPriorityPopup } from '../priority/show_priority_popup.tsx';
import { showTodoTagPicker } from '../tags/show_todo_tag_picker.tsx';
import type { QuickInput } from './quick_input.ts';
import styles from './quick_input_widget.module.css';

/** One line in which todos are typed one after the other. */
export function QuickInputWidget({ input }: { readonly input: QuickInput }) {
  const services = useContext(ServicesContext);
  const presenter = useService(presenterKey);
  const field = useRef<HTMLTextAreaElement>(null);
  useNotifier(input.revision);
  // Read through the title's own notifier, because the text can change without a new revision of
  // the input, as when no date is recognised in it.
  const hasText = useNotifier(input.title.revision, () => input.hasText);
  const { dateLabel, priority, tagIds } = input;
  const specialDay = useNotifier(input.title.revision, () => input.specialDayMeant);
  const PriorityIcon = priorityIcon(priority);

  async function openForm(): Promise<void> {
    await input.openForm();
    // The dialog first gives the focus back to its button.
    requestAnimationFrame(() => field.current?.focus());
  }

  // The pressed button took the focus, so the field gets it back. If saving failed the text is
  // still there and can be edited at once.
  async function makeSpecialDay(kind: SpecialDayKind): Promise<void> {
    await input.makeSpecialDay(kind);
    field.current?.focus();
  }

  return (
    <div className={styles.bar}>
      <SmartTitleField
        ref={field}
        title={input.title}
        placeholder={input.hint}
        onEnter={() => input.submit()}
      />
      {specialDay && (
        <button type="button" className={styles.date} onClick={() => makeSpecialDay(specialDay)}>
          存为{specialDayKindLabel(specialDay)}，每年重复
        </button>
      )}
      {dateLabel && (
        <button type="button" className={styles.date} onClick={openForm}>
          {dateLabel}
          {input.repeats && <RepeatRounded titleAccess="重复" />}
        </button>
      )}
      <CvAppBarActionButton
        icon={<PriorityIcon />}
        tooltip="优先级"
        density="compact"
        style={{ color: cssColor(priorityColor(priority)) }}
        onClick={async event => {
          // The button is read from the event before the await: React resets currentTarget once
          // the handler has returned.
          const chosen = await showPriorityPopup(presenter, priority, event.currentTarget);
          // Choosing no priority also gets through, since 'none' is a non-empty string; a falsy
          // answer changes nothing.
          if (chosen) input.choose({ priority: chosen });
        }}
      />
      <CvAppBarActionButton
        icon={<LabelOutlined />}
        tooltip="标签"
        density="compact"
        className={tagIds.length > 0 ? styles.used : ''}
        onClick={async () => {
          const chosen = await showTodoTagPicker(services, tagIds);
          // An empty array is truthy, so taking away the last tag counts as a choice, too.
          if (chosen) input.choose({ tagIds: chosen });
        }}
      />
      <CvAppBarActionButton
        icon={hasText ? <EditNoteRounded /> : <AddRounded />}
        tooltip={hasText ? '详细设置' : '新建'}
        keys={hasText ? undefined : createKeys}
        density="compact"
        onClick={openForm}
      />
    </div>
  );
}
