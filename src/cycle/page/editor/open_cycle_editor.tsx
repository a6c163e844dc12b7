/*
 * Makes the state of an editor and shows it in a sheet. The state is made outside the drawing, so
 * the sheet's options and the drawn form work with the same object. Both openers wait for the
 * sheet and drop its result, so their callers learn only that it has closed.
 */
import type { ReactNode } from 'react';
import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { type Close, presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import type { CycleDayRecord } from '../../rules/cycle_day_record.ts';
import type { CyclePeriod } from '../../rules/cycle_period.ts';
import type { CycleForm } from './cycle_form.ts';
import { FeelingsFormState } from './feelings_form.ts';
import { FeelingsForm } from './feelings_form.tsx';
import { PeriodFormState } from './period_form.ts';
import { PeriodForm } from './period_form.tsx';

/** Opens the form of a period, or of a new one on that day. Resolves when the form is closed. */
export async function openPeriodEditor(
  services: Services,
  day: DateTime,
  period: CyclePeriod | null,
  proposedEnd?: DateTime,
): Promise<void> {
  // Made once for each opening. Inside the draw callback, a further call would begin with a fresh
  // form and lose what was typed.
  const form = new PeriodFormState(services, day, period, proposedEnd);
  await openCycleEditor(services, period ? '修改经期' : '记录经期', form, close => (
    <PeriodForm form={form} close={close} />
  ));
}

/** Opens the form that asks how a day felt. Resolves when it is closed. */
export async function openFeelingsEditor(
  services: Services,
  day: DateTime,
  record: CycleDayRecord | null,
): Promise<void> {
  const form = new FeelingsFormState(services, day, record);
  await openCycleEditor(services, `${day.formatDateKey()} · 每日记录`, form, close => (
    <FeelingsForm form={form} close={close} />
  ));
}

/**
 * Resolves to `true` when the form closed itself after a save, and to `null` when it was
 * cancelled.
 */
function openCycleEditor<Fields extends { readonly notes: string }>(
  services: Services,
  title: string,
  form: CycleForm<Fields>,
  draw: (close: Close<true>) => ReactNode,
): Promise<true | null> {
  return services.get(presenterKey).showAdaptiveFormSheet<true>(title, draw, {
    maxWidth: 480,
    // A function, not a value, because the answer changes while the user types.
    hasUnsavedText: () => form.hasUnsavedText,
    // The same check that the frame's cancel button makes.
    mayClose: () => form.mayClose(),
  });
}
