/*
 * Runs the dialog for birthday and target age and what follows it. Where an account entry exists,
 * a signed-out user is asked to sign in first. Otherwise the form component draws the state held
 * by `LifeSettingsFormState`, and a successful save closes the dialog with the picked birthday, or
 * with null if none was picked. That result alone decides whether the calendar offer comes
 * afterwards.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import RemoveRounded from '@mui/icons-material/RemoveRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { accountEntryKey } from '../../app_state/account_entry.ts';
import type { Services } from '../../app_state/services.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { useKeepOpen } from '../../ui_common/dialogs/keep_open.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { showDropdownDatePicker } from '../../ui_common/pickers/dates/show_dropdown_date_picker.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { LifeSettingsFormState } from './life_settings_form.ts';
import { offerBirthdayEvent } from './offer_birthday_event.ts';
import styles from './open_life_settings.module.css';

/**
 * Asks for the user's birthday and target age, then offers a new birthday to the calendar. Where there are accounts,
 * the birthday belongs to one.
 */
export async function openLifeSettings(services: Services): Promise<void> {
  const account = services.find(accountEntryKey);
  // A missing account entry counts as having no accounts at all, so the form opens straight away.
  if (account && !account.isSignedIn) {
    const wants = await services.get(presenterKey).showConfirmDialog({
      title: '设置生日',
      message: '登录后即可设置生日，激活人生进度并让Corvi助手更懂你。',
      confirmLabel: '去登录',
    });
    if (wants) await account.signIn();
    // Ends here even after a successful sign-in; the user opens the settings again to reach the
    // form.
    return;
  }
  const birthday = await services
    .get(presenterKey)
    .showSharedDialog<PickedDate>(
      '人生进度设置',
      close => <LifeSettingsForm onSaved={close} onCancel={() => close(null)} />,
      { width: 420 },
    );
  // Cancelling and saving without a newly picked date both give null, so neither leads to an
  // offer.
  if (birthday) await offerBirthdayEvent(services, birthday);
}

interface LifeSettingsFormProps {
  readonly onSaved: (picked: PickedDate | null) => void;
  readonly onCancel: () => void;
}

function LifeSettingsForm({ onSaved, onCancel }: LifeSettingsFormProps) {
  const services = useContext(ServicesContext);
  // `onSaved` is the dialog's `close`, so the form state ends the dialog itself once the write has
  // succeeded.
  const form = useViewState(LifeSettingsFormState, { services, onSaved });
  const { ages, targetAge, yearsLeft, isSaving } = form;
  // While the write runs the dialog is to stay open, so that a failed save can be retried with the
  // same entries.
  useKeepOpen(isSaving);

  async function pickBirthday(anchor: HTMLElement) {
    const date = await showDropdownDatePicker(services.get(presenterKey), {
      initialDate: form.pickerDate,
      dateType: 'all',
      anchor,
    });
    // Leaving the picker without a date keeps the earlier choice as it was.
    if (date) form.pickBirthday(date);
  }

  // With a target of 79 and 36 years lived the footnote says 43; at 0 years left it is omitted.
  // `step` gives undefined downwards at 50 and upwards at 120, which leaves that button without an
  // action.
  return (
    <>
      <SettingsGroup footnote={yearsLeft > 0 && `预计剩余约 ${yearsLeft} 年`}>
        <SettingsRow
          icon={<CakeOutlined />}
          title="生日"
          subtitle={ages && `${ages.zhouSui} 周岁（${ages.xuSui} 虚岁）`}
          trailing={form.birthdayText}
          onClick={({ currentTarget }) => pickBirthday(currentTarget)}
        />
        <SettingsRow
          icon={<FavoriteBorderRounded />}
          title="目标寿命"
          subtitle="中国2024年人均预期寿命79岁"
          trailing={
            <span className={styles.stepper}>
              <CvAppBarActionButton
                icon={<RemoveRounded />}
                tooltip="减少一岁"
                density="dense"
                onClick={form.step(-1)}
              />
              <output>{`${targetAge} 岁`}</output>
              <CvAppBarActionButton
                icon={<AddRounded />}
                tooltip="增加一岁"
                density="dense"
                onClick={form.step(1)}
              />
            </span>
          }
        />
      </SettingsGroup>
      <DialogButtons>
        <Button disabled={isSaving} onClick={onCancel}>
          取消
        </Button>
        <SaveButton saving={isSaving} onClick={() => form.save()} />
      </DialogButtons>
    </>
  );
}
