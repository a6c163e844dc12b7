/*
 * Draws the form in which a CalDAV account is added or changed. What was typed, the checks and the
 * sign-in live in one CalendarAccountFormState, which the page makes once and draws again whenever
 * its revision moves. Typing goes to the form state through change, and both the save button and
 * Enter lead to save, which closes the page only on success. Help and the certificate switch stand
 * below the fields.
 */
import HelpOutlineRounded from '@mui/icons-material/HelpOutlineRounded';
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { useContext, useState } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { FormPage } from '../../form_parts/form_frame/form_page.tsx';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import styles from './account_form.module.css';
import { type AccountFormField, CalendarAccountFormState } from './account_form.ts';
import { calDavPresets } from './account_kinds.ts';
import type { AccountFormInput } from './account_pages.ts';

/** The form of an account at a CalDAV server, for one of the services or for any other. */
export function CalendarAccountForm({ input }: { readonly input: AccountFormInput }) {
  const services = useContext(ServicesContext);
  const frame = usePageFrame();
  // Made in the initialiser, so that what was typed outlives each new drawing. A later change of
  // input does not reach this state.
  const [form] = useState(() => new CalendarAccountFormState(services, input));
  // The state changes in place, which React does not see. Without this, typed text and errors
  // would not show.
  useNotifier(form.revision);
  const { fields, isSaving, error } = form;
  // A stored account is known by its id alone, not by the preset it came from, so it gets a
  // general title and no hints.
  const { title, usernameHint, passwordHint } =
    'preset' in input
      ? calDavPresets[input.preset]
      : { title: '编辑账号', usernameHint: '', passwordHint: '' };

  async function save(): Promise<void> {
    // After a failed save the page stays, with the reason in the fields or below them. Only a new
    // account has somebody to tell through onLinked, and the page is closed before that.
    if (!(await form.save())) return;
    frame.close();
    if ('preset' in input) input.onLinked?.();
  }

  // The error text is empty until the first try to save, so a fresh form shows no field in red.
  const field = (name: AccountFormField, label: string, hint: string) => ({
    label,
    placeholder: hint,
    value: fields[name],
    error: form.errorOf(name) !== '',
    helperText: form.errorOf(name),
    onChange: (event: { readonly target: { readonly value: string } }) =>
      form.change({ [name]: event.target.value }),
    slotProps: {
      // The hint is seen only where the label leaves it room.
      inputLabel: hint ? { shrink: true } : {},
      htmlInput: { readOnly: isSaving, autoCapitalize: 'off', spellCheck: false },
      formHelperText: { role: 'alert' },
    },
  });
  // An empty hint also leaves the label unshrunk, so a changed account shows neither.
  const mustBeThere = 'preset' in input ? '必填' : '';

  return (
    <FormPage
      title={title}
      saveLabel={isSaving ? '验证中...' : '保存'}
      form={form}
      onSave={save}
      onLeft={leave}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: Enter belongs to the fields. */}
      <div
        className={styles.fields}
        onKeyDown={event => {
          // Key presses bubble up from the fields, so one handler serves all four.
          if (isEnter(event)) void save();
        }}
      >
        <TextField {...field('displayName', '显示名称', mustBeThere)} />
        <TextField {...field('server', '服务器地址', mustBeThere)} type="url" />
        <TextField {...field('username', '用户名', usernameHint)} autoComplete="off" />
        <TextField {...field('password', '密码', passwordHint)} type="password" autoComplete="new-password" />
        <HelpLink />
        {form.isAtHome && <HomeCertificates />}
        {error && (
          <p role="alert" className={styles.error}>
            {error}
          </p>
        )}
      </div>
    </FormPage>
  );
}

/** Leads to the help, which says where the password comes from that these services want. */
function HelpLink() {
  const opener = useService(pageOpenerKey);
  // Where the settings cannot be opened there is no link, rather than one that does nothing.
  if (!opener.canOpen(settingsPageKey)) return null;
  return (
    <Button
      className={styles.help}
      size="small"
      startIcon={<HelpOutlineRounded />}
      onClick={() => opener.open(settingsPageKey, 'help')}
    >
      查看帮助
    </Button>
  );
}

/** The switch that trusts all servers at home. It also stands here, where somebody needs it. */
function HomeCertificates() {
  const settings = useService(appSettingsKey);
  // The settings object stays the same when a value changes, so its revision has to cause the new
  // drawing.
  useNotifier(settings.settingsRevision);
  return (
    <SettingsGroup>
      <SettingsSwitchRow
        title="信任家里或单位的服务器"
        subtitle="连接自己的服务器（如 NAS）却提示证书有问题时打开，对互联网上的服务器无效"
        value={settings.trustPrivateNetworkCertificates}
        onChange={isOn => settings.change({ trustPrivateNetworkCertificates: isOn })}
      />
    </SettingsGroup>
  );
}

const leave = () => {};
