/*
 * Draws the form for one calendar from a NewCategoryWidgetState, which holds the values, the
 * errors and the permission flags. Edits go back through its setters, and the errors it reports
 * appear under the fields or at the sheet. The component keeps nothing of its own but a ref to the
 * link input, which lets Enter in the name field move the focus there. The link field, the
 * reminder row and the delete button appear only when the state allows them.
 */
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import Button from '@mui/material/Button';
import InputAdornment from '@mui/material/InputAdornment';
import TextField from '@mui/material/TextField';
import { type KeyboardEvent, useContext, useRef } from 'react';
import { isEnter } from '../../../ui_common/keyboard/enter_key.ts';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { EditorSheetBody } from '../../../ui_common/rows/editor_sheet_body.tsx';
import { LabelledSegmentRow } from '../../../ui_common/segments/labelled_segment_row.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { type NewCategoryWidgetProps, NewCategoryWidgetState } from './new_category_widget.ts';

interface NewCategoryWidgetViewProps extends NewCategoryWidgetProps {
  /** Given in a dialog: the form then has a button that turns away, and begins with the focus in a field. */
  readonly onCancel?: (() => void) | undefined;
}

/**
 * `as const` keeps the values as the literals 'source' and 'cvDefault' instead of plain strings,
 * so that they can be checked against the type of the reminder mode.
 */
const reminderModes = [
  { value: 'source', label: '源提醒' },
  { value: 'cvDefault', label: '默认提醒' },
] as const;

/** The form of one calendar, new or changed. */
export function NewCategoryWidget({ onCancel, ...props }: NewCategoryWidgetViewProps) {
  const services = useContext(ServicesContext);
  // `onCancel` has been taken out of `props`, so the state never sees it: turning away is handled
  // by this component alone.
  const form = useViewState(NewCategoryWidgetState, { ...props, services });
  const url = useRef<HTMLInputElement>(null);
  const { hasUrl, isSaving, nameError } = form;

  // The draft is dropped before `onCancel` runs, as that may close the form. Only this path drops
  // it here.
  function cancel(): void {
    form.dropDraft();
    onCancel?.();
  }

  // Without a link field the key is left alone and keeps its usual effect.
  function goOn(event: KeyboardEvent): void {
    if (!hasUrl || !isEnter(event)) return;
    // Stops the browser's own action for Enter, such as submitting a surrounding form, while the
    // user has yet to fill in the link.
    event.preventDefault();
    url.current?.focus();
  }

  // At most one field takes the focus at first, and neither does without `onCancel`. The name
  // takes it when it is required, the link when the name may stay empty. Under the name, an error
  // takes the place of the hint about the subscription's own name.
  return (
    <EditorSheetBody
      color={form.color}
      onColorChange={color => form.setColor(color)}
      saving={isSaving}
      onSave={() => form.save()}
      onCancel={onCancel && cancel}
      error={form.error}
      actions={
        form.canDelete && (
          <Button color="error" disabled={isSaving} onClick={() => form.delete()}>
            删除
          </Button>
        )
      }
    >
      <TextField
        label="日历名称"
        autoFocus={onCancel !== undefined && !form.mayBeNameless}
        value={form.name}
        error={nameError !== ''}
        helperText={nameError || (form.mayBeNameless && '不填就用订阅自带的名称')}
        onChange={event => form.setName(event.target.value)}
        onKeyDown={goOn}
        slotProps={{
          // `disabled` would take the focus away, which is still needed if the saving fails.
          htmlInput: { readOnly: isSaving, enterKeyHint: hasUrl ? 'next' : 'done' },
          formHelperText: alert,
        }}
      />
      {hasUrl && (
        <TextField
          label="订阅链接"
          type="url"
          inputRef={url}
          autoFocus={onCancel !== undefined && form.mayBeNameless}
          value={form.url}
          error={form.urlError !== ''}
          helperText={form.urlError}
          onChange={event => form.setUrl(event.target.value)}
          slotProps={{
            htmlInput: { readOnly: isSaving, enterKeyHint: 'done' },
            formHelperText: alert,
            input: {
              endAdornment: (
                <InputAdornment position="end">
                  <CvAppBarActionButton
                    icon={<ContentCopyRounded />}
                    tooltip="复制订阅链接"
                    density="dense"
                    iconSize={18}
                    edge="end"
                    onClick={() => form.copyUrl()}
                  />
                </InputAdornment>
              ),
            },
          }}
        />
      )}
      {form.isSubscription && (
        <LabelledSegmentRow
          label="提醒"
          labelWidth={40}
          value={form.reminderMode}
          options={reminderModes}
          onChange={mode => form.setReminderMode(mode)}
          settingsTooltip="提醒设置"
          settingsActive={form.reminderMode === 'cvDefault'}
          {...(form.canOpenReminderSettings && { onSettings: () => form.openReminderSettings() })}
        />
      )}
    </EditorSheetBody>
  );
}

/**
 * Shared by the helper texts of both fields, so that screen readers announce an error when it
 * appears. Within this module the name hides the global `alert`. It may stand below the component
 * because it is read only on rendering, after the module has run.
 */
const alert = { role: 'alert' };
