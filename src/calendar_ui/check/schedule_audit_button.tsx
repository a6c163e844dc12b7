/*
 * Draws the button that opens the schedule check through the page opener. It refers to the page by
 * key alone, so this module does not import the page's code.
 */
import RuleRounded from '@mui/icons-material/RuleRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { scheduleAuditPageKey } from './audit_page_key.ts';
import styles from './schedule_audit_button.module.css';

/** In the header of the calendar. Where that is narrow, only its icon is seen. */
export function ScheduleAuditButton() {
  const pages = useService(pageOpenerKey);
  // The aria-label names the button even where the styles hide the text label.
  return (
    <Hint title="检查日程冲突与安排" describeChild>
      <ButtonBase
        className={styles.button}
        aria-label="日程检查"
        onClick={() => pages.open(scheduleAuditPageKey)}
      >
        <RuleRounded />
        <span className={styles.label}>日程检查</span>
      </ButtonBase>
    </Hint>
  );
}
