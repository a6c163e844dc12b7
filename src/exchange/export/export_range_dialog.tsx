/*
 * Shows the sheet in which a user picks format and days for an export, and hands the outcome back
 * as a promise. The component keeps no choices itself: chips and day fields call the dialog state,
 * which holds the values they show. Closing with the state's request answers the promise, and
 * closing with null means that nothing is exported.
 */
import Button from '@mui/material/Button';
import { useContext } from 'react';
import type { Services } from '../../app_state/services.ts';
import { DayChip } from '../../form_parts/date_section/date_chips.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { ChoiceChipGroup } from '../../ui_common/rows/choice_chip_group.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { ExportRange } from './export_range.ts';
import styles from './export_range_dialog.module.css';
import { ExportRangeDialogState, type ExportRequest } from './export_range_dialog.ts';

const formats = [
  { id: 'ics', label: 'ICS（日历标准）' },
  { id: 'csv', label: 'CSV（表格）' },
] as const;

/**
 * The ids are those of ExportRangePreset, and "as const" keeps them as literals, so that a chosen
 * chip can go to choosePreset without a cast.
 */
const presets = [
  { id: 'month1', label: '近 1 个月' },
  { id: 'month3', label: '近 3 个月' },
  { id: 'month6', label: '近 6 个月' },
  { id: 'year1', label: '近 1 年' },
  { id: 'all', label: '全部' },
  { id: 'custom', label: '自定义' },
] as const;

/** Asks which days of a calendar are wanted, and as what kind of file. Null when the user turned away. */
export function showExportRangeDialog(
  services: Services,
  name: string,
  whole: ExportRange,
): Promise<ExportRequest | null> {
  // What the content passes to close, a request or null, becomes the result of the promise.
  return services
    .get(presenterKey)
    .showAdaptiveFormSheet<ExportRequest>(
      `导出「${name}」`,
      close => <ExportRangeDialog whole={whole} close={close} />,
      { maxWidth: 440 },
    );
}

interface ExportRangeDialogProps {
  readonly whole: ExportRange;
  readonly close: Close<ExportRequest>;
}

function ExportRangeDialog({ whole, close }: ExportRangeDialogProps) {
  const services = useContext(ServicesContext);
  // The state starts from whole, so exporting without any choice gives the full calendar as ICS.
  const dialog = useViewState(ExportRangeDialogState, { services, whole });
  const { format, preset, range } = dialog;
  // A compact screen gets no cancel button, and its export button takes the full width.
  const isCompact = useCompactScreen();
  return (
    <>
      <h3 className={styles.label}>导出格式</h3>
      <ChoiceChipGroup
        label="导出格式"
        items={formats}
        value={format}
        onChange={chosen => dialog.chooseFormat(chosen)}
      />
      <h3 className={styles.label}>日期范围</h3>
      <ChoiceChipGroup
        label="日期范围"
        items={presets}
        value={preset}
        onChange={chosen => dialog.choosePreset(chosen)}
      />
      <div className={styles.dates}>
        <DayChip name="开始日期" day={range.start} onChange={day => dialog.pickStart(day)} />
        至
        <DayChip name="结束日期" day={range.end} onChange={day => dialog.pickEnd(day)} />
      </div>
      <DialogButtons>
        {!isCompact && <Button onClick={() => close(null)}>取消</Button>}
        <Button variant="contained" fullWidth={isCompact} onClick={() => close(dialog.request)}>
          导出
        </Button>
      </DialogButtons>
    </>
  );
}
