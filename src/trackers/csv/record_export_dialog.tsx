/*
 * Shows the sheet in which the user picks the days to export, with a live preview of how many
 * records that gives. The dialog keeps no state of its own: ExportRangeState holds the choice, the
 * chips call its methods, and the values shown are read back from it. Closing hands the caller a
 * filter, not records, so the caller does the filtering itself.
 */
import Button from '@mui/material/Button';
import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import { DayChip } from '../../form_parts/date_section/date_chips.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ChoiceChipGroup } from '../../ui_common/rows/choice_chip_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { type ExportRangeChoice, ExportRangeState, type RecordExportFilter } from './export_range.ts';
import styles from './record_export_dialog.module.css';

/**
 * The chips appear in this order. The type rejects an unknown id, but an ExportRangeChoice that is
 * missing here goes unnoticed and just cannot be chosen.
 */
const choices: readonly { readonly id: ExportRangeChoice; readonly label: string }[] = [
  { id: 'all', label: '全部时间' },
  { id: 'last7Days', label: '最近 7 天' },
  { id: 'last30Days', label: '最近 30 天' },
  { id: 'custom', label: '自定义' },
];

/** Asks which records of the item are wanted. Null: none. */
export function showRecordExportDialog(services: Services, name: string): Promise<RecordExportFilter | null> {
  return services
    .get(presenterKey)
    .showAdaptiveFormSheet<RecordExportFilter>(
      '导出追踪记录',
      close => <RecordExportDialog name={name} close={close} />,
      { maxWidth: 440 },
    );
}

interface RecordExportDialogProps {
  /**
   * Used for the heading and also to look up the records, so it has to be in the form that
   * recordsOfName expects; exportTrackerCsv passes it normalized.
   */
  readonly name: string;
  readonly close: Close<RecordExportFilter>;
}

function RecordExportDialog({ name, close }: RecordExportDialogProps) {
  const services = useContext(ServicesContext);
  const range = useViewState(ExportRangeState, { services, name });
  // The getters are read once per render, so the filter passed to close belongs to the count and
  // preview on the screen.
  const { choice, custom, filter, count, preview } = range;
  // The date chips exist just for the custom choice. The export button needs no check of its own
  // for an inverted range, because such a range matches nothing and its count of 0 disables the
  // button.
  return (
    <>
      <p className={styles.hint}>导出当前类别的全部记录，也可按日期筛选</p>
      <h3 className={styles.label}>当前类别</h3>
      <p className={styles.name}>{name}</p>
      <h3 className={styles.label}>日期范围</h3>
      <ChoiceChipGroup
        label="日期范围"
        items={choices}
        value={choice}
        onChange={chosen => range.choose(chosen)}
      />
      {choice === 'custom' && (
        <div className={styles.dates}>
          <DayChip
            name="开始日期"
            day={custom.start}
            separator="/"
            onChange={start => range.setCustom({ start })}
          />
          至
          <DayChip
            name="结束日期"
            day={custom.end}
            separator="/"
            onChange={end => range.setCustom({ end })}
          />
        </div>
      )}
      <p role="status" className={`${styles.preview} ${filter.isValid ? '' : styles.invalid}`}>
        {preview}
      </p>
      <DialogButtons>
        <Button onClick={() => close(null)}>取消</Button>
        <Button variant="contained" disabled={count === 0} onClick={() => close(filter)}>
          导出
        </Button>
      </DialogButtons>
    </>
  );
}
