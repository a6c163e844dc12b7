import Typography from '@mui/material/Typography';
import agreement from '../../../../assets/texts/agreement.md?raw';
import { deviceKey } from '../../../app_state/device_services.ts';
import { textLines } from '../../../base/text/text_lines.ts';
import { useService } from '../../../ui_common/state/services_context.tsx';
import styles from './legal_text.module.css';
import { privacyText } from './privacy_text.ts';

export function Agreement() {
  return <LegalText text={agreement} />;
}

export function PrivacyPolicy() {
  return <LegalText text={privacyText(useService(deviceKey))} />;
}

/**
 * Shows a legal text. It knows headings and lists, which is all that these texts use. Their title is left out, since
 * the page shows it already.
 */
function LegalText({ text }: { readonly text: string }) {
  const [, ...blocks] = text.trim().split(/\r?\n\r?\n/);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: with the focus on it, the arrow keys scroll it.
    <article className={styles.text} tabIndex={0}>
      {blocks.map(block => {
        if (block.startsWith('## ')) {
          return (
            <Typography key={block} variant="subtitle1" component="h2">
              {block.slice(3)}
            </Typography>
          );
        }
        if (!block.startsWith('- ')) return <p key={block}>{block}</p>;
        return (
          <ul key={block}>
            {textLines(block).map(line => (
              <li key={line}>{line.slice(2)}</li>
            ))}
          </ul>
        );
      })}
    </article>
  );
}
