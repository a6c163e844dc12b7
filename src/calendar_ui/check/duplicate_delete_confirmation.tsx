/*
 * Asks before duplicates are deleted and gives the answer as a promise. The counts and the range
 * come ready from the caller; the dialog only words them and closes itself with the choice.
 * Deleting is left to the caller.
 */
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import Button from '@mui/material/Button';
import { dateText, monthDayText } from '../../calendar_core/days/date_texts.ts';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import styles from './duplicate_delete_confirmation.module.css';
import type { DuplicateDeleteChoice, DuplicateDeletion } from './schedule_audit.ts';

export function confirmDuplicateDeletion(
  presenter: Presenter,
  deletion: DuplicateDeletion,
): Promise<DuplicateDeleteChoice | null> {
  // The cancel button gives null, so a caller must take null as a no.
  return presenter.showAdaptiveFormSheet<DuplicateDeleteChoice>(
    '确认删除重复日程',
    close => <DuplicateDeleteConfirmation {...deletion} close={close} />,
    { maxWidth: 500 },
  );
}

interface DuplicateDeleteConfirmationProps extends DuplicateDeletion {
  readonly close: Close<DuplicateDeleteChoice>;
}

function DuplicateDeleteConfirmation(props: DuplicateDeleteConfirmationProps) {
  // Managing the series is offered only if it covers the whole selection: with 5 of 5 instances
  // from one series the button is there, with 5 of 6 it is not, as the sixth would be left out.
  const { total, instancesFromSeries, seriesCount, range, close } = props;
  const { start, end } = range;
  // Shown only when at least one instance comes from a series.
  const fromSeries = `，其中 ${instancesFromSeries} 个实例来自 ${seriesCount} 个循环系列`;
  return (
    <>
      <p className={styles.message}>
        将删除 {total} 个重复日程{instancesFromSeries > 0 && fromSeries}。
      </p>
      <p className={styles.note}>
        <InfoOutlined />
        {`仅影响 ${dateText(start)}–${monthDayText(end)}，循环系列将在其他日期继续。`}
      </p>
      {seriesCount === 1 && instancesFromSeries === total && (
        <Button onClick={() => close('manageSeries')}>管理整个循环系列</Button>
      )}
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button variant="contained" color="error" onClick={() => close('delete')}>
          删除选中的实例
        </Button>
      </DialogButtons>
    </>
  );
}
