/*
 * Renders the section's suggestion to turn a very long item into a daily one, and nothing when
 * there is none. Its single button depends on the state: first it applies the suggestion,
 * afterwards it opens the repeat editor to set a count.
 */
import Button from '@mui/material/Button';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { showCustomRepeatEditor } from '../repeat/show_custom_repeat_editor.tsx';
import styles from './daily_repeat_card.module.css';
import type { DateSectionState } from './date_section.ts';

interface DailyRepeatCardProps {
  readonly section: DateSectionState;
  readonly smartSkipEnabled?: boolean | undefined;
}

/** The hint beside an item that goes on for weeks: it was probably meant to take place each day. */
export function DailyRepeatCard({ section, smartSkipEnabled }: DailyRepeatCardProps) {
  // Fetched before the early return below, since hooks have to run in the same order on each
  // render.
  const presenter = useService(presenterKey);
  const { suggestion } = section;
  if (!suggestion) return null;
  const { isApplied, message } = suggestion;

  async function setCount() {
    const { recurrence: rule, start } = section.dates;
    const options = { rule, start, smartSkipEnabled, startWithCountEnd: true };
    const counted = await showCustomRepeatEditor(presenter, options);
    // takeCountedRule also drops the suggestion, so the card disappears; without a result from the
    // editor it stays.
    if (counted) section.takeCountedRule(counted);
  }

  return (
    <div className={styles.card}>
      <div>
        {message}
        <small>{isApplied ? '可在重复设置中指定总次数。' : '按原日期范围自动设置总次数。'}</small>
      </div>
      <Button onClick={isApplied ? setCount : () => section.applySuggestion()}>
        {isApplied ? '设置次数' : '改为每天'}
      </Button>
    </div>
  );
}
