/*
 * Picks the guest rows that an account can take over. A row needs a record and a key for which the
 * account has no row; a period must also pass the date checks against the account's periods and
 * the guest periods accepted before it.
 */
import { compareTexts } from '../../base/text/compare_texts.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { RefusedChangeError } from '../../storage/refused_change_error.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { validatePeriodDates } from '../rules/period_changes.ts';
import type { CycleEntityRow } from './cycle_entity_row.ts';
import type { CycleRecords } from './cycle_records.ts';

/** What was recorded before the sign-in and can move to the account. Nothing that the account has is touched. */
export function guestRowsToMove(
  guests: readonly CycleEntityRow[],
  records: CycleRecords,
  today: DateTime,
): readonly CycleEntityRow[] {
  const periods = [...records.periods];
  // Rows without a start date sort by their key. The order decides which of two conflicting guest
  // periods is kept: the one that starts first.
  const keyOf = ({ payload, entityKey }: CycleEntityRow) => String(payload.start_date ?? entityKey);
  return guests
    .filter(({ record, entityKey }) => record && !records.rowOf(entityKey))
    .sort((a, b) => compareTexts(keyOf(a), keyOf(b)))
    .filter(({ record }) => {
      if (!(record instanceof CyclePeriod)) return true;
      if (!fits(record, periods, today)) return false;
      // Later guest periods are checked against this one as well.
      periods.push(record);
      return true;
    });
}

function fits(period: CyclePeriod, periods: readonly CyclePeriod[], today: DateTime): boolean {
  try {
    validatePeriodDates(period, { periods, today });
    return true;
  } catch (error) {
    // Only a refusal means that the period does not fit. Other errors go on to the caller.
    if (error instanceof RefusedChangeError) return false;
    throw error;
  }
}
