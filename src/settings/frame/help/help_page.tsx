import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { helpGroups } from './help_answers.ts';
import styles from './help_page.module.css';

/** 帮助与反馈 */
export function HelpPage() {
  return helpGroups.map(({ title, answers }) => (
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
