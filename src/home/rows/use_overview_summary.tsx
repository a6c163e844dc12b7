import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { type OverviewSummary, overviewSummaryOf } from './overview_summary.ts';

export function useOverviewSummary(): OverviewSummary {
  return overviewSummaryOf(useContext(ServicesContext));
}
