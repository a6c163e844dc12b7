import { accountSyncKey } from '../../../accounts/sync/account_sync.ts';
import { deviceKey } from '../../../app_state/device_services.ts';
import { helpGroupsOf } from '../../../ui_common/help/help_answers.ts';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import styles from './help_page.module.css';

/** 帮助与反馈 */
export function HelpPage() {
  const canLinkAccounts = useService(accountSyncKey).hasClient('caldav');
  const { abilities, servers } = useService(deviceKey);
  return helpGroupsOf(canLinkAccounts, servers.service, abilities).map(({ title, answers }) => (
    <SettingsGroup key={title} title={title}>
      <dl className={styles.answers}>
        {answers.map(({ question, answer }) => (
          <div key={question}>
            <dt>{question}</dt>
            <dd>{answer}</dd>
          </div>
        ))}
      </dl>
    </SettingsGroup>
  ));
}
