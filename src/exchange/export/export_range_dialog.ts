/*
 * Holds what the user has chosen in the export dialog: a file format, a preset and the range of
 * days that goes with it. Choosing a preset computes the range, while picking a day by hand turns
 * the preset to custom, so that chip and dates do not contradict each other. The request joins
 * format and range for the caller and leaves the preset out.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { ExportRange } from './export_range.ts';

export type ExportFormat = 'ics' | 'csv';
export type ExportRangePreset = 'month1' | 'month3' | 'month6' | 'year1' | 'all' | 'custom';

/** What the user wants of a calendar. */
export interface ExportRequest extends ExportRange {
  readonly format: ExportFormat;
}

interface ExportRangeDialogProps {
  readonly services: Services;
  /** All days of the calendar. */
  readonly whole: ExportRange;
}

const daysBack = { month1: 30, month3: 90, month6: 180, year1: 365 } as const;

export class ExportRangeDialogState extends ViewState<ExportRangeDialogProps> {
  format: ExportFormat = 'ics';
  preset: ExportRangePreset = 'all';
  range = this.props.whole;

  get request(): ExportRequest {
    return { format: this.format, ...this.range };
  }

  chooseFormat(format: ExportFormat): void {
    this.update(() => {
      this.format = format;
    });
  }

  choosePreset(preset: ExportRangePreset): void {
    this.update(() => {
      this.preset = preset;
      // Custom keeps the range as it stands, so the user goes on from the days last shown.
      if (preset !== 'custom') this.range = this.computePresetRange(preset);
    });
  }

  /** The end goes along rather than lie before the start. */
  pickStart(start: DateTime): void {
    const { end } = this.range;
    this.pick({ start, end: start.isAfter(end) ? start : end });
  }

  pickEnd(end: DateTime): void {
    const { start } = this.range;
    // Picking 5 May as the end of 10 to 20 May gives 5 to 5 May.
    this.pick({ start: end.isBefore(start) ? end : start, end });
  }

  private pick(range: ExportRange): void {
    this.update(() => {
      this.preset = 'custom';
      this.range = range;
    });
  }

  private computePresetRange(preset: Exclude<ExportRangePreset, 'custom'>): ExportRange {
    const { services, whole } = this.props;
    const { today } = services.get(deviceKey).clock;
    // Both ends count, so month1 on 31 January gives 1 to 31 January, which is 31 days.
    return preset === 'all' ? whole : { start: today.addDays(-daysBack[preset]), end: today };
  }
}
