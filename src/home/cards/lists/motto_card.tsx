import FormatQuoteRounded from '@mui/icons-material/FormatQuoteRounded';
import type { CSSProperties } from 'react';
import { dailyMotto, type MottoEntry, mottoCopyText } from '../../../tools/day/daily_motto.ts';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { TitledTooltip } from '../../../ui_common/rows/titled_tooltip.tsx';
import wholeLines from '../../../ui_common/text_measure/whole_lines.module.css';
import type { CardProps } from '../card_props.ts';
import styles from './motto_card.module.css';

interface MottoCardProps extends CardProps {
  /** The `offset` of the card's `MottoCardState`. */
  readonly offset: number;
}

/** 每日格言. A press shows it in full, with `showMottoDetail`. */
export function MottoCard({ date, offset, actions }: MottoCardProps) {
  const motto = dailyMotto(date, offset);
  return (
    <TitledTooltip message={mottoCopyText(motto)} isForMouseOnly>
      <RowButton
        className={styles.card}
        inert={!actions}
        aria-description="查看完整格言"
        onClick={() => actions?.open()}
      >
        <MottoCardBody motto={motto} />
      </RowButton>
    </TitledTooltip>
  );
}

/** The saying, as much as there is room for in whole lines. */
function MottoCardBody({ motto }: { readonly motto: MottoEntry }) {
  return (
    <span className={styles.room}>
      <span className={styles.motto}>
        <FormatQuoteRounded className={styles.mark} />
        <span className={styles.lines} style={{ '--length': motto.text.length } as CSSProperties}>
          <span className={`${wholeLines.lines} ${styles.text}`}>{motto.text}</span>
        </span>
        <span className={styles.source}>{`—— ${motto.author}`}</span>
      </span>
    </span>
  );
}
