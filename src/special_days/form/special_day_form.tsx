/*
 * Draws the form for one birthday, anniversary or countdown from a form state that its owner makes
 * and passes in. No field value is kept here: edits go to the form state, its revision reports the
 * change, and the next render reads the fields again. The bar, the frame and Enter in the name
 * field share one save function. While a save runs, the parts below the name are inert and the
 * name is read-only.
 */
import PersonOffOutlined from '@mui/icons-material/PersonOffOutlined';
import { RemindersRow } from '../../form_parts/date_section/reminder_row.tsx';
import { NameArea } from '../../form_parts/fields/name_area.tsx';
import { FormBar, FormFrame } from '../../form_parts/form_frame/form_frame.tsx';
import { SmartTitleField } from '../../form_parts/typed_dates/smart_title_field.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';
import { CoverChooser } from '../covers/cover_chooser.tsx';
import { CountdownRepeatSection } from './countdown_repeat_section.tsx';
import { DateRow } from './date_row.tsx';
import { MilestoneSection } from './milestone_section.tsx';
import styles from './special_day_form.module.css';
import type { SpecialDayFormState } from './special_day_form.ts';
import { specialDayAccentColor, specialDayNameHint } from './special_day_kind.ts';
import { specialDayKindIcon } from './special_day_kind_icon.tsx';

interface SpecialDayFormProps {
  /** Made and kept by whoever opens the form. */
  readonly form: SpecialDayFormState;
  /**
   * Called only after `form.save()` resolves to a truthy value. After any other result the owner
   * hears nothing from here.
   */
  readonly onSaved: () => void;
}

/** The form of a birthday, an anniversary or a countdown. */
export function SpecialDayForm({ form, onSaved }: SpecialDayFormProps) {
  // The `form` prop stays the same object through all edits, so without this subscription a change
  // inside it would not cause a redraw.
  useNotifier(form.revision);
  const today = useToday();
  const { kind, fields, isSaving } = form;

  async function save() {
    if (await form.save()) onSaved();
  }

  // The kind decides the middle part: an anniversary gets milestones where the others get
  // reminders. The switch for the year goes through `setYearUnknown`, not `change`, because the
  // year has to be remembered: with 1988, switching on stores year 0 and switching off brings 1988
  // back.
  return (
    <FormFrame form={form} onSave={save}>
      <SettingsGroup>
        <NameRow form={form} onEnter={save} />
        <div inert={isSaving}>
          <DateRow form={form} today={today} />
        </div>
      </SettingsGroup>
      <div inert={isSaving} className={styles.cards}>
        <SettingsGroup>
          <CoverChooser
            kind={kind}
            color={cssColor(specialDayAccentColor(kind))}
            value={fields.coverKey}
            onChange={coverKey => form.change({ coverKey })}
          />
        </SettingsGroup>
        {kind === 'anniversary' ? (
          <MilestoneSection form={form} />
        ) : (
          <SettingsGroup>
            <Reminders form={form} />
            {kind === 'birthday' && (
              <SettingsSwitchRow
                fieldIcon={<PersonOffOutlined />}
                title="不知道出生年份"
                subtitle="开启后仅记录月日，不参与年龄计算"
                value={form.isYearUnknown}
                onChange={isOn => form.setYearUnknown(isOn)}
              />
            )}
          </SettingsGroup>
        )}
        {kind === 'countdown' && <CountdownRepeatSection form={form} />}
      </div>
      <FormBar form={form} onSave={save} />
    </FormFrame>
  );
}

function Reminders({ form }: { readonly form: SpecialDayFormState }) {
  const { reminders } = form.fields;
  return (
    <RemindersRow allDay reminders={reminders} onChange={chosen => form.change({ reminders: chosen })} />
  );
}

interface NameRowProps {
  readonly form: SpecialDayFormState;
  readonly onEnter: () => void;
}

/**
 * `title` exists only for a new special day, where typing can also set the date. A stored one has
 * null there and gets the plain field, whose text goes through `setName`, so that a year in its
 * name does not move its date.
 */
function NameRow({ form, onEnter }: NameRowProps) {
  const { kind, fields, title, isNew: autoFocus, isSaving: readOnly } = form;
  const Icon = specialDayKindIcon(kind);
  // Shared so that both fields behave alike. Read-only, unlike inert, lets the field keep its
  // focus during a save.
  const field = { placeholder: specialDayNameHint(kind), autoFocus, readOnly, onEnter };
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the field is one. The whole row leads to it.
    <label className={styles.name}>
      <Icon style={{ color: cssColor(specialDayAccentColor(kind)) }} />
      {title ? (
        <SmartTitleField title={title} label="名称" {...field} />
      ) : (
        <NameArea
          {...field}
          enterKeyHint="done"
          value={fields.name}
          onChange={event => form.setName(event.target.value)}
        />
      )}
    </label>
  );
}
