/*
 * Holds what is entered about one day, starting from its stored record or from zeros and empty
 * values. Edits replace fields through `change`. On saving, `store` merges them with the record
 * that the manager has by then.
 */
import type { Services } from '../../../app_state/services.ts';
import { mergeStringLists } from '../../../base/text/merge_string_lists.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { SaveOutcome } from '../../../events/operations/save_event.ts';
import type { CycleDayRecord, CycleFeelings } from '../../rules/cycle_day_record.ts';
import { type CycleLevelKind, cycleLevels } from '../../rules/cycle_levels.ts';
import { CycleForm } from './cycle_form.ts';

/** The form that asks how one day felt. */
export class FeelingsFormState extends CycleForm<CycleFeelings> {
  /**
   * Built from the opened values, not the current ones, so a high level stays on offer after a
   * lower one is picked.
   */
  readonly levels = {
    flow: offeredLevels('flow', this.opened.flowLevel),
    pain: offeredLevels('pain', this.opened.painLevel),
  };

  constructor(
    services: Services,
    readonly day: DateTime,
    record: CycleDayRecord | null,
  ) {
    // Symptoms are sorted here and in `toggleSymptom`, so ticking one on and off again gives the
    // same JSON and does not count as a change.
    super(services, '小记', day.formatDateKey(), {
      flowLevel: record?.flowLevel ?? 0,
      painLevel: record?.painLevel ?? 0,
      symptoms: [...(record?.symptoms ?? [])].sort(),
      notes: record?.notes ?? '',
    });
  }

  toggleSymptom(key: string): void {
    const { symptoms } = this.fields;
    const others = symptoms.filter(symptom => symptom !== key);
    // If the filter took nothing away, the key was not chosen yet and is added.
    this.change({ symptoms: others.length < symptoms.length ? others : [...symptoms, key].sort() });
  }

  protected override async store(): Promise<SaveOutcome> {
    const { cycles, day, opened } = this;
    const stored = cycles.dayRecordOn(day);
    // Symptoms need a three-way merge of their own. Untouched ones are undefined and left out
    // below.
    const { symptoms, ...changes } = this.changesOver(stored);
    await cycles.saveDayRecord(day, {
      ...changes,
      ...(symptoms && { symptoms: mergeStringLists(opened.symptoms, symptoms, stored?.symptoms ?? []) }),
    });
    return 'saved';
  }
}

/**
 * The levels to choose from. The highest one is left from earlier versions: only a day that has it keeps the choice.
 */
function offeredLevels(kind: CycleLevelKind, current: number) {
  // A `current` of 0 to 4 offers levels 0 to 4. With 5 the slice ends at 6, which adds level 5.
  return cycleLevels[kind].slice(0, Math.max(current + 1, 5));
}
