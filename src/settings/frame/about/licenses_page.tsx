import { use } from 'react';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import styles from './licenses_page.module.css';

interface License {
  readonly name: string;
  readonly version: string;
  /** The short name of the license, such as MIT. */
  readonly identifier?: string;
  readonly text?: string;
}

/** The licenses. The build writes this file, so it names what is really part of the app. */
const file = fetch('/licenses.json').then((response): Promise<readonly License[]> => response.json());

/** The licenses of what others have made. */
export function LicensesPage() {
  return (
    <div className={styles.page}>
      <SettingsGroup footnote="Corvel日历使用了以上开源软件和数据。">
        {use(file).map(({ name, version, identifier, text }) => (
          <details key={`${name} ${version}`}>
            <summary className={styles.name}>
              {name} {version}
              <span>{identifier}</span>
            </summary>
            <p className={styles.text}>{text}</p>
          </details>
        ))}
      </SettingsGroup>
    </div>
  );
}
