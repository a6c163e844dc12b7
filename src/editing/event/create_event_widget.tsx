/*
 * Draws the form of one event from an EventFormState that its opener owns, so nothing typed is
 * held in the components here. Each part listens to form.revision, to the date section or to the
 * lock for calendar moves, and picks the value that it shows. Changes go straight back into the
 * form through calls such as setTexts, setCategory and toggleDates, and the resulting notice
 * redraws the parts. Saving runs from the frame, the bar or Enter in the title through one save
 * function. While it runs, the fields are locked by readOnly, inert or disabled.
 */
import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import Collapse from '@mui/material/Collapse';
import LinearProgress from '@mui/material/LinearProgress';
import { type ReactNode, useId } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { CalendarSelector } from '../../events/calendars/selector/calendar_selector.tsx';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';
import { DateSection } from '../../form_parts/date_section/date_section.tsx';
import { dateSummary } from '../../form_parts/date_section/date_summary.ts';
import { ReminderRow } from '../../form_parts/date_section/reminder_row.tsx';
import { DescriptionRow } from '../../form_parts/fields/description_row.tsx';
import { TextRow } from '../../form_parts/fields/text_row.tsx';
import { FormBar, FormFrame } from '../../form_parts/form_frame/form_frame.tsx';
import { SmartTitleField } from '../../form_parts/typed_dates/smart_title_field.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { SmartDateButton } from '../form/smart_date_button.tsx';
import styles from './create_event_widget.module.css';
import type { EventFormState } from './event_form.ts';

interface CreateEventWidgetProps {
  /** The state of the form, made and kept by whoever opens it. */
  readonly form: EventFormState;
  /** What stands below the title: an offer to make something else of the item. */
  readonly offer?: ReactNode;
  /**
   * Called after form.save() has resolved to true. Closing the form, or keeping it for another
   * item, is left to the opener.
   */
  readonly onSaved: () => void;
}

/** The form of one event, new or changed. Each part follows what it shows, so that a key redraws the title alone. */
export function CreateEventWidget({ form, offer, onSaved }: CreateEventWidgetProps) {
  // Read at the top because one value locks all the parts below, each in the way that it can be
  // locked.
  const isSaving = useNotifier(form.revision, () => form.isSaving);

  // False means that nothing was stored, for example because the chosen calendar is gone. The form
  // then stays open with its text, and onSaved is not called.
  async function save() {
    if (await form.save()) onSaved();
  }

  // Enter asks form.canSave first, as the title hands on the key whatever the form holds. Dates
  // and reminder get no readOnly here, so an inert wrapper keeps them from focus and clicks during
  // a save. The offer stands outside those wrappers.
  return (
    <FormFrame form={form} onSave={save}>
      <MoveProgress form={form} />
      <SettingsGroup>
        <Title form={form} readOnly={isSaving} onEnter={() => form.canSave && save()} />
        {offer}
        <div inert={isSaving}>
          <Dates form={form} />
        </div>
      </SettingsGroup>
      <div inert={isSaving}>
        <SettingsGroup>
          <ReminderRow section={form.section} />
        </SettingsGroup>
      </div>
      <SettingsGroup>
        <Texts form={form} readOnly={isSaving} />
      </SettingsGroup>
      <FormBar form={form} onSave={save}>
        <Calendar form={form} disabled={isSaving} />
      </FormBar>
    </FormFrame>
  );
}

interface PartProps {
  readonly form: EventFormState;
}

/** Shows that the event is on its way to another account, which takes a while. */
function MoveProgress({ form }: PartProps) {
  // A move begins and ends with the lock, not with a change of the form. Listening to
  // form.revision instead could leave the bar standing after the lock was released.
  const isMoving = useNotifier(useService(calendarMoveLockKey).generation, () => form.isMoving);
  return isMoving ? (
    <div role="status" className={styles.moving}>
      <LinearProgress aria-label="正在移动日程" />
      正在移动日程…
    </div>
  ) : null;
}

interface TextPartProps extends PartProps {
  readonly readOnly: boolean;
}

/**
 * The rest of the props, readOnly and onEnter, pass through to the title field untouched.
 */
function Title({ form, ...field }: TextPartProps & { readonly onEnter: () => void }) {
  // A new event puts the cursor into its title at once. A stored one does not, since it may have
  // been opened just to be read.
  const isNew = useNotifier(form.revision, () => form.isNew);
  return (
    <div className={styles.title}>
      <SmartTitleField title={form.title} placeholder="日程标题" autoFocus={isNew} {...field} />
      {isNew && !form.areDatesDrawn && <SmartDateButton form={form} />}
    </div>
  );
}

/** The dates of the event: in one line, until the user wants to change them. */
function Dates({ form }: PartProps) {
  // Two sources are followed here: the section tells of changed dates, the form tells whether they
  // are unfolded. Listening to one of them would miss the other.
  const { section } = form;
  const { today } = useService(deviceKey).clock;
  const dates = useNotifier(section, () => section.dates);
  const isOpen = useNotifier(form.revision, () => form.areDatesShown);
  // Draws again with another calendar, which decides what can be set.
  useNotifier(form.revision, () => form.categoryId);
  // Ties the row to the part that it unfolds, also where several forms are on the page.
  const id = useId();
  // This hyphen is one at which no line ends.
  const summary = dateSummary(dates, today.year).replaceAll('UTC-', 'UTC\u2011');
  // The date fields are first built when the row is opened, which spares a form whose dates nobody
  // touches. After that they stay mounted while folded. A repeat rule follows the summary in
  // brackets.
  return (
    <>
      <SettingsRow
        fieldIcon={<AccessTimeRounded />}
        title={
          <span className={styles.summary}>
            {dates.recurrence ? `${summary}  (${describeRecurrenceRule(dates.recurrence, dates)})` : summary}
          </span>
        }
        unfolds={{ id, isOpen }}
        onClick={() => form.toggleDates()}
      />
      <Collapse in={isOpen} id={id} mountOnEnter>
        <DateSection section={section} canRepeat={form.canRepeat} smartSkipEnabled={form.smartSkipEnabled} />
      </Collapse>
    </>
  );
}

/**
 * Each field hands over just the text that has changed, so typing a place sends no stale
 * description along.
 */
function Texts({ form, readOnly }: TextPartProps) {
  const location = useNotifier(form.revision, () => form.location);
  const description = useNotifier(form.revision, () => form.description);
  return (
    <>
      <TextRow
        icon={<PlaceOutlined />}
        placeholder="地点"
        value={location}
        readOnly={readOnly}
        onChange={text => form.setTexts({ location: text })}
      />
      <DescriptionRow
        value={description}
        readOnly={readOnly}
        onChange={text => form.setTexts({ description: text })}
      />
    </>
  );
}

function Calendar({ form, disabled }: PartProps & { readonly disabled: boolean }) {
  const categoryId = useNotifier(form.revision, () => form.categoryId);
  // Set when the chosen calendar was found to be deleted. The selector then already shows a
  // replacement, and the alert asks the user to look at it before saving again.
  const hasLostCalendar = useNotifier(form.revision, () => form.hasLostCalendar);
  return (
    <>
      {hasLostCalendar && (
        <p role="alert" className={styles.warning}>
          原来的日历已被删除，请确认新的日历
        </p>
      )}
      <CalendarSelector
        value={categoryId}
        onChange={id => form.setCategory(id)}
        isSelectable={category => form.canMoveTo(category)}
        width={140}
        height={36}
        disabled={disabled}
      />
    </>
  );
}
